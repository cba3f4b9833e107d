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
/** How long to wait after a failure before the weather is requested again. */
const RETRY_MS = 5 * MS_IN_A_MINUTE;

/**
 * Contacts the cloud after each login, and whenever the network is back. This detects an expired login, lets push
 * notifications reach the phone, and keeps the weather up to date.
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
    // Waits until the theme is known. Otherwise, this effect would run twice when the app starts, and an expired login
    // would cause two alerts.
    if (!token || !isOnline || isDark === undefined) return;
    // The response isn't needed. The cloud's error policy handles failures.
    profileGet(token).catch(logFailure);
  }, [token, isOnline, isDark, enableNatureSounds]);

  useEffect(() => {
    // The request for the weather makes the phone ask for access to the location. This question belongs on the home
    // screen, which shows the weather.
    if (!isHomeShown || !isOnline || isDark === undefined) return;
    let requestedAt = 0;
    let interval = HOUR_MS;
    // A page may stay open for days. While it is hidden, the weather can wait.
    const refreshWeather = async () => {
      if (getAppState() === 'background' || ageOf(requestedAt) < interval) return;
      requestedAt = Date.now();
      interval = Number.POSITIVE_INFINITY; // the question for the phone's location may stay open for hours
      interval = (await getCurrentWeatherCondition()) ? HOUR_MS : RETRY_MS;
    };
    void refreshWeather();
    const timer = setInterval(refreshWeather, MS_IN_A_MINUTE);
    const stopWatching = onAppStateChange(refreshWeather);
    return () => {
      clearInterval(timer);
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
