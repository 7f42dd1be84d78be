#pragma once

#include "engine/device/Device.h"
#include "zelk/save_data/records/SerializableSingleton.h"

namespace Zelk {

/// Languages that texts may be in. Players with another one read English.
enum class SystemLanguage { English, Japanese, French, German, Italian, Spanish };

/// The language that the player reads. It is that of the device until he chooses one; that choice lasts until
/// the device's language changes.
///
///     LanguageSetting::Instance()->OnValue().Subscribe(this, [this](const auto& setting) { ... });
class LanguageSetting final : public SerializableSingleton<LanguageSetting> {
public:
    static const Type<LanguageSetting> type;

    SystemLanguage Language() const { return lang; }
    /// The same as texts are marked with it: "ja" and "JP".
    Locale GetLocale() const;
    void SetLanguage(SystemLanguage language);
    void SetLanguage(std::string_view name) { SetLanguage(StrToLang(name)); }
    /// By its English name, in letters of any size.
    static SystemLanguage StrToLang(std::string_view name);

private:
    void StartData() override;
    void RestartData() override { StartData(); }

    // Saved, as lower-case names.
    std::string _language;       // The player's choice. Empty without one.
    std::string systemLanguage;  // The device's when that was last looked at.

    // This run only.
    SystemLanguage lang = SystemLanguage::English;
};

}  // namespace Zelk
