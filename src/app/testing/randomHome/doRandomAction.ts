import type { OnboardingContext } from '#/onboarding/onboardingContext';
import { home, type Phone } from '../phonesOfOneCloud';
import type { Choices } from './choices';
import { cloudActions, isLamp, LONG_MS, listOf, userActions } from './userActions';

/** Starts or stops a timer, and waits until the devices have answered. */
async function toggleTimer(phone: Phone, { pick }: Choices): Promise<void> {
  const timer = pick(listOf(phone, 'timers'));
  if (!timer) return;
  const { stopTimer, startTimer } = phone;
  const run = timer.runningUntil ? stopTimer(timer) : startTimer({ ...timer, duration: LONG_MS });
  await run.catch(() => {});
}

/**
 * When each lamp was last set up again. The lamp is then left alone for a while, because in reality, a setup takes
 * longer than any save.
 */
const setUpAt = new Map<string, number>();

/** Resets a lamp, and sets it up again with this phone. The lamp reconnects while other things go on. */
async function setUpAgain(phone: Phone, { pick, uniqueName }: Choices): Promise<void> {
  const isReady = (id: string) => Date.now() - (setUpAt.get(id) ?? 0) > 2 * phone.connectionTimeouts.settling;
  const ids = phone.devices().map(({ localDeviceId }) => localDeviceId);
  const known = new Set(ids.filter(isReady));
  const lamp = pick(home.devices.filter(({ deviceId, record }) => known.has(deviceId) && isLamp(record)));
  if (!lamp) return;
  setUpAt.set(lamp.deviceId, Date.now());
  await lamp.reset();
  const { localDeviceId, productId, manufacturerId, hardwareRevision } = lamp.record;
  const device = {
    unit_id: localDeviceId,
    product_id: productId,
    manufacturer_id: manufacturerId,
    hw_version: hardwareRevision,
    fw_version: lamp.firmwareVersion,
    fw_build: '',
  };
  const found = { device, ssid: 'Home', bleUuid: '', devicesInUse: [] as string[] } as OnboardingContext;
  const { signal } = new AbortController();
  const keys = await phone.createKeys(found, signal);
  await phone.forgetFormerDevice(found, signal);
  phone.saveDevice({ ...found, ...keys });
  // With a default name such as "Lamp 5", the lamp couldn't be told apart from the one before the reset.
  phone.store.dispatch(phone.deviceActions.updateDeviceWithoutSync({ localDeviceId, name: uniqueName() }));
  lamp.adopt({ ssid: 'Home', password: '', timezone: '', ...keys });
  await lamp.plugIn();
}

/**
 * Runs a random action, and returns its name. A phone that is offline reaches only the devices at home, so actions that
 * need the cloud would fail at once.
 */
export async function doRandomAction(
  phone: Phone,
  choices: Choices,
  { isOffline }: { isOffline: boolean },
): Promise<string> {
  const offlineActions = [...Object.keys(userActions), 'toggleTimer'];
  const name = choices.pick(
    isOffline ? offlineActions : [...offlineActions, ...Object.keys(cloudActions), 'setUpAgain'],
  );
  if (name === 'toggleTimer') await toggleTimer(phone, choices);
  else if (name === 'setUpAgain') await setUpAgain(phone, choices);
  else if (userActions[name]) userActions[name](phone, choices);
  else cloudActions[name]!(phone, choices)?.saved.catch(() => {}); // The phone may be closed before the answer.
  return name;
}
