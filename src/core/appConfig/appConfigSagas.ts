import { all, call, fork, put, select, takeLatest } from 'redux-saga/effects';
import { getColorScheme } from '#/platform/device';
import { documents } from '#/platform/documents';
import { loggedInSignal } from '../account/accountSlice';
import { appActions, getConfig } from '../appSlice';
import { appAsyncStorage } from '../appStorage';
import { getImagePath } from '../downloadedFiles';
import { appConfigDefaults } from '../environment';
import { isInSafeMode } from '../failedRuns';
import { logS } from '../logging/log';
import { appService } from '../requests/appService';
import { describeFailure } from '../requests/request';
import { getDefaultTheme } from '../themes/navigationTheme';
import { type AppTheme, ASYNC_STORAGE_THEME_MODE } from '../themes/themes';
import { type AppConfig, remoteAppConfigSchema } from './AppConfig';
import { downloadMissingSound } from './downloadMissingSound';

/** Fetches newer content from the asset host at every start and after every login. */
export function* appConfigSagas(currentLanguage: () => string) {
  // If the last runs have ended on the error page, content from the asset host may be the cause, so none is fetched.
  if ((yield call(isInSafeMode)) as boolean) return;
  yield takeLatest(loggedInSignal, appConfigUpdateSaga, currentLanguage);
  yield fork(appConfigUpdateSaga, currentLanguage);
}

function* appConfigUpdateSaga(currentLanguage: () => string) {
  try {
    const current: AppConfig = yield select(getConfig);
    const base = current.configBaseURL ?? appConfigDefaults.configBaseURL;
    const remote = remoteAppConfigSchema.parse(
      yield call(
        appService.getAppConfig,
        `${base}/config.${currentLanguage()}.json`,
        `${base}/config.en.json`,
      ),
    );

    const available = remote.themes.filter((theme) => theme.isAvailable);
    const themeInUse: string = yield call(settleThemeChoice, available);
    yield all(available.map((theme) => call(downloadMissingPicture, theme)));
    // Sounds are large, and only needed when they are played, so nothing waits for their download.
    for (const sound of remote.natureSounds ?? []) downloadMissingSound(sound).catch(logFailure);

    // Lower versions are stored as well, since the servers use them to roll back a release.
    if (remote.version === current.version) return;
    const theme = remote.themes.find(({ id }) => id === themeInUse);
    yield call(appService.downloadBackgroundImage, theme?.backgroundImageUrl, themeInUse);
    yield put(appActions.setConfig(remote));
  } catch (error) {
    logFailure(error);
  }
}

const logFailure = (error: unknown) =>
  logS('appConfigUpdateSaga', 'error appConfigUpdateSaga', describeFailure(error).message);

/** Returns the id of the theme in use. A chosen theme that is no longer available is deselected. */
async function settleThemeChoice(available: AppTheme[]): Promise<string> {
  const chosen = await appAsyncStorage.getItem(ASYNC_STORAGE_THEME_MODE);
  if (chosen && available.some(({ id }) => id === chosen)) return chosen;
  if (chosen) await appAsyncStorage.removeItem(ASYNC_STORAGE_THEME_MODE);
  return getDefaultTheme(getColorScheme()).id;
}

async function downloadMissingPicture({ id, backgroundImageUrl }: AppTheme): Promise<void> {
  if (!backgroundImageUrl || (await documents.exists(getImagePath(id)))) return;
  await appService.downloadBackgroundImage(backgroundImageUrl, id);
}
