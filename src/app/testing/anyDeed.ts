import type { OnboardingContext } from '#/onboarding/onboardingContext';
import { type Choices, deeds, isLamp, LONG_MS, listOf, savedDeeds } from './homeDeeds';
import { factsOf, type Ledger } from './Ledger';
import { home, type Phone } from './phonesOfOneCloud';
import { homeOf } from './wholeHome';

/** Its user waits until the devices have answered. */
async function toggleTimer(phone: Phone, { pick }: Choices): Promise<void> {
  const timer = pick(listOf(phone, 'timers'));
  if (!timer) return;
  const { stopTimer, startTimer } = phone;
  const run = timer.runningUntil ? stopTimer(timer) : startTimer({ ...timer, duration: LONG_MS });
  await run.catch(() => {});
}

/** By device, when somebody set it up again; that takes longer than a list is on its way. */
const setUpAt = new Map<string, number>();

/** Somebody resets a lamp, and sets it up again with this phone: it comes home while life goes on. */
async function setUpAgain(
  phone: Phone,
  { pick, fresh }: Choices,
  change: (deed: () => unknown) => Promise<void>,
) {
  const isFree = (id: string) => Date.now() - (setUpAt.get(id) ?? 0) > 2 * phone.connectionTimes.settling;
  const ids = phone.devices().map(({ localDeviceId }) => localDeviceId);
  const known = new Set(ids.filter(isFree));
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
    // By "Lamp 5" nobody could tell it from the one before.
    phone.store.dispatch(phone.deviceActions.updateDeviceWithoutSync({ localDeviceId, name: fresh() }));
  });
  lamp.adopt({ ssid: 'Home', password: '', timezone: '', ...keys });
  await lamp.plugIn();
}

/** Without the cloud, everything else fails at once. */
const doneAlone = [...Object.keys(deeds), 'toggleTimer'];

/** Anything that a user can do to a home at a moment; answers what it was. */
export async function doAnything(
  phone: Phone,
  who: string,
  choices: Choices,
  ledger: Ledger,
  isAlone: boolean,
): Promise<string> {
  const name = choices.pick(isAlone ? doneAlone : [...doneAlone, ...Object.keys(savedDeeds), 'setUpAgain']);
  const change = async (deed: () => unknown) => {
    const before = factsOf(homeOf(phone));
    await deed();
    ledger.note(who, before, factsOf(homeOf(phone)));
  };
  if (name === 'toggleTimer') await toggleTimer(phone, choices);
  else if (name === 'setUpAgain') await setUpAgain(phone, choices, change);
  else if (deeds[name]) await change(() => deeds[name]!(phone, choices));
  if (!savedDeeds[name]) return name;
  const before = factsOf(homeOf(phone));
  const [outcome, saved] = savedDeeds[name](phone, choices) ?? [];
  if (!outcome) return name;
  const after = new Map(before);
  for (const [thing, value] of Object.entries(outcome))
    if (value === undefined) after.delete(thing);
    else after.set(thing, value);
  const noted = ledger.note(who, before, after, false);
  const learn = (isSaved: boolean) => {
    for (const deed of noted) deed.isSure = isSaved;
  };
  // The phone may have been put away.
  saved?.then(learn, () => {});
  return name;
}
