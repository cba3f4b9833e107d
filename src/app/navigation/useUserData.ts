import { useEffect } from 'react';
import { useSelector } from 'react-redux';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { getAccountToken, getEmailConfirmed, getLoading } from '#/core/account/accountSlice';
import { getConfig } from '#/core/appSlice';
import { logS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import { ageOf, MS_IN_A_MINUTE } from '#/core/time';
import { getNetStateIsConnected, getNetStateIsInternetReachable } from '#/devices/wifiSlice';
import { getAppState, onAppStateChange } from '#/platform/appState';
import { getPushSubscriptionId } from '#/platform/push';
import { useWeatherConditions } from '#/screens/home/useWeatherConditions';
import { useThemeManager } from '#/ui/theme/themeManager';

const HOUR_MS = 60 * MS_IN_A_MINUTE;
/** Until the weather is asked for once more after a failure. */
const RETRY_MS = 5 * MS_IN_A_MINUTE;

/**
 * Tells the cloud that the user is here, whenever somebody has logged in or the network is back: an
 * ended login shows itself by this, pushes reach the phone, and the weather is the present one.
 */
export function useUserData(): void {
  const { isDark } = useThemeManager();
  const token = useSelector(getAccountToken);
  const isConfirmed = useSelector(getEmailConfirmed);
  const isHomeShown = !useSelector(getLoading) && isConfirmed && Boolean(token);
  const isOnline = [useSelector(getNetStateIsConnected), useSelector(getNetStateIsInternetReachable)].every(
    Boolean,
  );
  const { enableNatureSounds } = useSelector(getConfig);
  const { profileGet, registerPushToken } = useApi();
  const { getCurrentWeatherCondition } = useWeatherConditions();

  useEffect(() => {
    // A start that did not wait for the theme would ask twice, and tell twice of an ended login.
    if (!token || !isOnline || isDark === undefined) return;
    // The answer itself is not needed; what a failure means is up to the cloud's error policy.
    profileGet(token).catch(logFailure);
  }, [token, isOnline, isDark, enableNatureSounds]);

  useEffect(() => {
    // The question for the phone's place belongs to the home screen, which shows the weather.
    if (!isHomeShown || !isOnline || isDark === undefined) return;
    let askedAt = 0;
    let pause = HOUR_MS;
    // A page may stay open for days. While nobody sees it, the weather can wait.
    const look = async () => {
      if (getAppState() === 'background' || ageOf(askedAt) < pause) return;
      askedAt = Date.now();
      pause = Number.POSITIVE_INFINITY; // the user may leave the question for the phone's place open for hours
      pause = (await getCurrentWeatherCondition()) ? HOUR_MS : RETRY_MS;
    };
    void look();
    const looking = setInterval(look, MS_IN_A_MINUTE);
    const stopWatching = onAppStateChange(look);
    return () => {
      clearInterval(looking);
      stopWatching();
    };
  }, [isHomeShown, isOnline, isDark, enableNatureSounds]);

  useEffect(() => {
    if (!token || !isConfirmed) return;
    getPushSubscriptionId()
      .then(async (subscriptionId) => {
        if (subscriptionId) await registerPushToken({ subscriptionId });
      })
      .catch(logFailure);
  }, [token, isConfirmed]);
}

const logFailure = (error: unknown) => logS('useUserData', describeFailure(error).message);
