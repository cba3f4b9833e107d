import 'react-native-gesture-handler';
import { AppRegistry } from 'react-native';
import { startCrashReports } from '#/core/logging/crashReports';
import { traceManager } from '#/core/logging/traceLog';
import { calendarLanguageManager } from '#/i18n/calendarLanguageManager';
// This import also creates the store, which starts to read the stored state. Nothing below waits for that.
import { Root } from './Root';

const APP_NAME = 'tovra';

/** Renders nothing if the app was started in the background, where only its background tasks run. */
const HeadlessCheck = ({ isHeadless }: { isHeadless?: boolean }) => (isHeadless ? null : <Root />);

calendarLanguageManager.init();
void traceManager.setup();
startCrashReports();
AppRegistry.registerComponent(APP_NAME, () => HeadlessCheck);
AppRegistry.runApplication(APP_NAME, { rootTag: document.getElementById('root') });
