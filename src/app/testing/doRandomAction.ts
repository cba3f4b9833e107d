import type { OnboardingContext } from '#/onboarding/onboardingContext';
import { factsOf, type Ledger } from './Ledger';
import { home, type Phone } from './phonesOfOneCloud';
import { type Choices, cloudActions, isLamp, LONG_MS, listOf, userActions } from './userActions';
import { homeOf } from './wholeHome';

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
async function setUpAgain(
  phone: Phone,
  { pick, uniqueName }: Choices,
  change: (act: () => unknown) => Promise<void>,
) {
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
  await change(async () => {
    await phone.forgetFormerDevice(found, signal);
    phone.saveDevice({ ...found, ...keys });
    // With a default name such as "Lamp 5", the lamp couldn't be told apart from the one before the reset.
    phone.store.dispatch(phone.deviceActions.updateDeviceWithoutSync({ localDeviceId, name: uniqueName() }));
  });
  lamp.adopt({ ssid: 'Home', password: '', timezone: '', ...keys });
  await lamp.plugIn();
}

/** The actions that work without the cloud. All others would fail at once. */
const offlineActions = [...Object.keys(userActions), 'toggleTimer'];

interface ActingUser {
  user: string;
  phone: Phone;
  /** Whether the phone only reaches the devices at home. */
  isOffline: boolean;
}

/** Runs a random action of those that are possible at the moment, and returns its name. */
export async function doRandomAction(
  { user, phone, isOffline }: ActingUser,
  choices: Choices,
  ledger: Ledger,
): Promise<string> {
  const name = choices.pick(
    isOffline ? offlineActions : [...offlineActions, ...Object.keys(cloudActions), 'setUpAgain'],
  );
  const change = async (act: () => unknown) => {
    const before = factsOf(homeOf(phone));
    await act();
    ledger.recordChanges(user, { before, after: factsOf(homeOf(phone)) });
  };
  if (name === 'toggleTimer') await toggleTimer(phone, choices);
  else if (name === 'setUpAgain') await setUpAgain(phone, choices, change);
  else if (userActions[name]) await change(() => userActions[name]!(phone, choices));
  else changeInCloud();
  return name;

  function changeInCloud() {
    const before = factsOf(homeOf(phone));
    const pending = cloudActions[name]!(phone, choices);
    if (!pending) return;
    const after = new Map(before);
    for (const [field, value] of Object.entries(pending.outcome))
      if (value === undefined) after.delete(field);
      else after.set(field, value);
    const changes = ledger.recordChanges(user, { before, after, isSure: false });
    const confirm = (isSaved: boolean) => {
      for (const each of changes) each.isSure = isSaved;
    };
    // The promise may reject, because the phone was closed.
    pending.saved.then(confirm, () => {});
  }
}
