/*
 * Lays a mark over UI objects while something for them is awaited. The first request for an object
 * makes an item with a token table, and later requests share it. When the table becomes enabled,
 * the item rents a mark from the pool and puts it on the object; when the table is disabled, the
 * mark goes back. The item leaves the dictionary when its object ends.
 */
#include "zelk/ui/covers/UIOverlayLoadingMarkManager.h"

#include "engine/graphics/Material.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/layout/SizeFitter.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<UIOverlayLoadingMarkManager> UIOverlayLoadingMarkManager::type{"Zelk::UIOverlayLoadingMarkManager",
                                                                          Component::type};

const Ref<UIOverlayLoadingMarkManager>& UIOverlayLoadingMarkManager::Instance() {
    return SingletonUtil::Require<UIOverlayLoadingMarkManager>();
}

void UIOverlayLoadingMarkManager::OnCreate() {
    Ref<SceneObject> loading = SceneObject::CreateRect("loading", GetTransform());
    // This is only the pool's pattern and must not show by itself.
    loading->SetActive(false);
    Ref<RawImage> image = loading->AddComponent<RawImage>();
    image->SetMaterial(New<Material>(Shader::TryFind("Zelk/UI/LoadingMark")));
    // Touches go through the mark to what it lies on.
    image->SetRaycastTarget(false);
    loading->AddComponent<AspectFitter>();
    pool = GameObjectPool::Create(GetSceneObject(), loading);
}

std::shared_ptr<ControlToken<>> UIOverlayLoadingMarkManager::Register(const Ref<SceneObject>& rect,
                                                                      bool enable) {
    std::shared_ptr<Item>& item = dict.Access(rect);
    if (!item) {
        item = std::make_shared<Item>();
        // The item is captured as a plain pointer, because it owns the table: a shared pointer
        // here would make it keep itself alive.
        item->table.OnEnabled().Subscribe(this, [this, rect, item = item.get()](bool isLoading) {
            if (isLoading)
                item->ui = pool->Rent(rect->GetTransform(), false);
            else if (Ref<RentedGameObject> ui = std::exchange(item->ui, nullptr))
                ui->Return();
        });
        // Registered once per item. The object may outlive this manager, hence the test of self.
        rect->GetLifetime().OnEnd([self = Ref<UIOverlayLoadingMarkManager>(this), rect] {
            if (self) self->dict.Remove(rect);
        });
    }
    return item->table.Register(enable);
}

}  // namespace Zelk
