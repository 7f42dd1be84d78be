/*
 * On a click, opens the picture on its own object in a large view, provided that SetEnable has
 * allowed it.
 */
#include "game/common/elements/ThumbnailExpandViewer.h"

#include "game/common/dialogs/MirokDialogManager.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;

const Type<ThumbnailExpandViewer> ThumbnailExpandViewer::type{"ThumbnailExpandViewer", Component::type};

void ThumbnailExpandViewer::OnStart() {
    UISimpleButtonExt::OnClick(this).Subscribe(this, [this] { return Show(); });
}

Task<> ThumbnailExpandViewer::Show() {
    Ref<Picture> picture = GetSceneObject()->TryGetComponent<Picture>();
    // Checked at each click, so a sprite that arrives later counts.
    if (enable && picture && picture->GetSprite())
        co_await MirokDialogManager::ShowThumbnailExpandView(picture);
}
