import { refreshHeader } from '#/firmware/updates/Refresh';
import { UpdatesView } from '#/firmware/updates/UpdatesView';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';

export const UpdatesScreen = () => (
  <ModalLayout headerConfig={refreshHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
    <UpdatesView />
  </ModalLayout>
);
