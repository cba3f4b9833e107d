import 'react-native-gesture-handler';
import { AppRegistry } from 'react-native';
import { startCrashReports } from '#/core/logging/crashReports';
import { traceManager } from '#/core/logging/traceLog';
import { calendarLanguageManager } from '#/i18n/calendarLanguageManager';
// Its store begins to read what the phone has kept; nothing below waits for that.
import { Root } from './Root';

const APP_NAME = 'tovra';

/** A start in the background runs the app's tasks and shows nothing. */
const HeadlessCheck = ({ isHeadless }: { isHeadless?: boolean }) => (isHeadless ? null : <Root />);

calendarLanguageManager.init();
void traceManager.setup();
startCrashReports();
AppRegistry.registerComponent(APP_NAME, () => HeadlessCheck);
AppRegistry.runApplication(APP_NAME, { rootTag: document.getElementById('root') });
