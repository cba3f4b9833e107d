import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { refreshHeader } from './Refresh';
import { UpdatesView } from './UpdatesView';

/** The screen that the reminder on the home screen opens. */
export const UpdatesReminderScreen = () => (
  <ScreenLayout headerConfig={refreshHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
    <UpdatesView />
  </ScreenLayout>
);
