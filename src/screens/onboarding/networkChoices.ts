import { hexToBytes } from '@noble/ciphers/utils.js';
import { warnS } from '#/core/logging/log';
import { describeFailure } from '#/core/requests/request';
import type { SeenNetwork } from '#/onboarding/deviceAnswers';
import { isBluetoothOnboarding, type OnboardingContext } from '#/onboarding/onboardingContext';

const utf8 = new TextDecoder('utf-8', { fatal: true });

/** Returns the networks that the device has found, by their readable names. Each is listed once, strongest first. */
export function getNetworkChoices(context: Pick<OnboardingContext, 'networks' | 'bleUuid'>): SeenNetwork[] {
  const isPlain = isBluetoothOnboarding(context);
  const named = context.networks.flatMap(({ ssid, rssi }) => {
    try {
      return [{ ssid: isPlain ? ssid : utf8.decode(hexToBytes(ssid)), rssi }];
    } catch (error) {
      warnS('WifiCredentialsView', 'malformed ssid', describeFailure(error).message);
      return [];
    }
  });
  const strongestFirst = named.filter(({ ssid }) => ssid.trim()).sort((a, b) => b.rssi - a.rssi);
  const names = strongestFirst.map(({ ssid }) => ssid);
  return strongestFirst.filter(({ ssid }, index) => names.indexOf(ssid) === index);
}
