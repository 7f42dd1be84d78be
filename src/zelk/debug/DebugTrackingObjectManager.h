#pragma once

#include "engine/base/Function.h"
#include "engine/base/Object.h"
#include "zelk/debug/SourceCodeInfo.h"

namespace Zelk {

/// Notes about engine objects, for finding out what those are that are still there: names, messages, and who
/// has made them. Keeps no object from its end.
///
///     DebugTrackingObjectManager::SetGenerateCallerStackFrame(texture);
///     ...
///     for (const auto& [target, info] : DebugTrackingObjectManager::Extract<Texture>())
///         Log::Information(info.Name + " " + info.GeneratedCallerStackFrame.at(0).ToLogString());
///
/// Main thread only.
class DebugTrackingObjectManager {
public:
    struct Info {
        std::string Name;
        /// What the object was made for, or belongs to.
        Ref<Object> Context;
        std::vector<SourceCodeInfo> GeneratedCallerStackFrame;
        std::string Message;
    };

    /// Null for an object without notes.
    static const Info* GetInfo(const Ref<Object>& object);
    /// Forgets what was noted about objects that are gone.
    static void Clean();
    /// All objects of the class, and of those derived from it, that are there and have notes.
    template <class T>
    static std::vector<std::pair<Ref<T>, Info>> Extract() {
        std::vector<std::pair<Ref<T>, Info>> found;
        ForEach([&found](Object& object, const Info& info) {
            if (T* target = dynamic_cast<T*>(&object)) found.emplace_back(target, info);
        });
        return found;
    }

    /// Who has called the function that calls this, and so on.
    static void SetGenerateCallerStackFrame(const Ref<Object>& object, int skip = 0);
    static void SetContext(const Ref<Object>& object, const Ref<Object>& context);
    /// "in RailPoint", when a method of that class has called the function that calls this.
    static void GuessName(const Ref<Object>& object);
    static void SetName(const Ref<Object>& object, std::string_view name);
    static void SetMessage(const Ref<Object>& object, std::string_view message);

private:
    static void ForEach(const Function<void(Object&, const Info&)>& visit);
};

}  // namespace Zelk
