import type { UnknownAction } from '@reduxjs/toolkit';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { leavingActions } from '#/communication/cloud/api/leavingActions';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { sleep } from '#/core/time';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { HttpAnswer } from '#/platform/http';
import type { SettingsDocument } from '../../simulated-home/cloud/cloudData';
import { room, routine } from './testing/newRecords';
import { type Kind, tidyHome } from './testing/tidyHome';
import type { SharedHome } from './testing/virtualHome/sharedHome';
import type { VirtualPhone } from './testing/virtualHome/startVirtualPhone';
import { VirtualHome } from './testing/virtualHome/VirtualHome';
import { pass, startVirtualTime } from './testing/virtualHome/virtualTime';

const HOUR_MS = 3_600_000;

let home: VirtualHome;
let his: VirtualPhone;
let hers: VirtualPhone;
let endTime: () => void;
beforeEach(async () => {
  endTime = startVirtualTime(1);
  home = new VirtualHome();
  await home.start();
  his = await home.open('A');
  hers = await home.open('B');
});
afterEach(() => {
  home.end();
  endTime();
});

/** What the user of a phone does with it. */
const tell = ({ run, store }: VirtualPhone, ...actions: UnknownAction[]) =>
  run(() => actions.forEach(store.dispatch));
const roomOf = ({ store }: VirtualPhone, index: number) => store.getState().rooms.list[index]!;
const rename = (phone: VirtualPhone, index: number, name: string) =>
  tell(phone, phone.roomActions.updateRoom({ ...roomOf(phone, index), name }));
const change = (phone: VirtualPhone, id: number, fields: Partial<Routine>) =>
  tell(phone, phone.routineActions.updateRoutine({ ...phone.store.getState().routines[id]!, ...fields }));
/** What devices tell of themselves goes to the cloud with the next change. */
const report = (phone: VirtualPhone, localDeviceId: string) =>
  tell(phone, phone.deviceActions.updateDevice({ localDeviceId, openSlotCount: Date.now() }));
const make = (phone: VirtualPhone, id: number, name: string) =>
  tell(phone, phone.routineActions.addRoutine(routine(id, name, 'lamp0')));
const makeEffect = ({ run, name: label, findFreeNumber, changeEffects }: VirtualPhone) =>
  run(() => changeEffects(() => ({ id: findFreeNumber('effects'), label, colors: [], commands: label })));
function move(phone: VirtualPhone, from: number, to: number) {
  const { removeDeviceFromRoom, addDeviceToRoom } = phone.roomActions;
  const device = roomOf(phone, from).devices[0]!;
  tell(
    phone,
    removeDeviceFromRoom({ id: roomOf(phone, from).id, device }),
    addDeviceToRoom({ id: roomOf(phone, to).id, device }),
  );
}

/** He can read the cloud and not save there, and has no live channel. */
const refuse = ({ name, channel }: VirtualPhone) => {
  home.cloud.setMood(name, { refusal: 503 });
  channel.connected = false;
};

/** What becomes of automations and effects when a phone saves them. */
function treatSavedApart(treat: (save: () => Promise<HttpAnswer>) => Promise<HttpAnswer>): void {
  const answer = home.cloud.answer.bind(home.cloud);
  home.cloud.answer = (who, request) => {
    const save = () => answer(who, request);
    const isMeant = request.method !== 'GET' && /automation-service|effects/.test(request.url);
    return isMeant ? treat(save) : save();
  };
}

/** The cloud answers such a question otherwise, until the function that this returns is called. */
function spoil(path: string, change: (answer: never) => unknown): () => void {
  const { answer } = home.cloud;
  home.cloud.answer = async (who, request) => {
    const good = await answer.call(home.cloud, who, request);
    if (request.method !== 'GET' || !request.url.endsWith(path)) return good;
    const spoilt = change(JSON.parse(new TextDecoder().decode(good.body as Uint8Array)) as never);
    return { ...good, body: new TextEncoder().encode(JSON.stringify(spoilt)) };
  };
  return () => {
    home.cloud.answer = answer;
  };
}

const withoutLists = (settings: SettingsDocument): Partial<SettingsDocument> =>
  mapEntries({ ...settings }, (part) => (Array.isArray(part) ? [] : part));

/** He hears whether that has failed. */
function removeBoth(): void {
  void his.run(() => his.saveAutomation('a0', () => undefined)).catch(() => {});
  void his.run(() => his.changeEffects(() => 150)).catch(() => {});
}

type Look = (home: Record<keyof SharedHome, Record<string, unknown>[]>) => unknown;
const fieldOf =
  (kind: Kind, field: string): Look =>
  (home) =>
    home[kind].map(({ [field]: value }) => value);
const names = (kind: Kind) => fieldOf(kind, 'name');
const shorten = (value: unknown, digits: number): unknown => {
  if (typeof value === 'number') return Number(value.toPrecision(digits));
  return isRecord(value) ? mapEntries(value, (entry) => shorten(entry, digits)) : value;
};
const switches: Look = ({ routines }) => routines.map(({ name, isEnabled }) => `${name} ${isEnabled}`);

type Case = [name: string, live: () => unknown, look: Look, expected: unknown];

it.each<Case>([
  [
    'a room that he has renamed an hour ago is removed by another client, which knows nothing of these phones',
    async () => {
      rename(his, 1, 'Bath');
      await pass(HOUR_MS);
      const { rooms } = home.cloud.shared.settings;
      home.cloud.write({ rooms: rooms.filter(({ name }) => name !== 'Bath') });
    },
    names('rooms'),
    ['Room 0', 'Room 2'],
  ],
  [
    'for a moment, the cloud lacks the lamp that he has renamed',
    async () => {
      tell(his, his.deviceActions.updateDevice({ localDeviceId: 'lamp1', name: 'Lamp' }));
      await pass(60_000);
      const mend = spoil('/settings', ({ devices, ...settings }: SettingsDocument) => ({
        ...settings,
        devices: devices.filter(({ name }) => name !== 'Lamp'),
      }));
      his.reconnect();
      await pass(10_000);
      mend();
    },
    names('devices'),
    ['Lamp 0', 'Lamp 2', 'Lamp'],
  ],
  [
    'for a moment, the cloud has nothing for him who was away while she set up a lamp, and he changes something',
    async () => {
      rename(his, 0, 'Hall');
      await pass(60_000);
      home.putAway(his);
      const { addDevice, updateDevice } = hers.deviceActions;
      const lamp = { ...hers.store.getState().devices.lamp0!, localDeviceId: 'lamp3' };
      tell(hers, addDevice(lamp), updateDevice({ localDeviceId: 'lamp3', name: 'Lamp 3' }));
      rename(hers, 1, 'Bath');
      await pass(60_000);
      const mend = spoil('/settings', withoutLists);
      his = await home.open('A');
      await pass(5000);
      rename(his, 2, 'Attic');
      await pass(5000);
      mend();
    },
    (home) => [names('rooms')(home), names('devices')(home)],
    [
      ['Hall', 'Bath', 'Attic'],
      ['Lamp 0', 'Lamp 1', 'Lamp 2', 'Lamp 3'],
    ],
  ],
  [
    'the cloud has lost everything for good',
    async () => {
      rename(his, 0, 'Hall');
      await pass(60_000);
      home.cloud.write(withoutLists(home.cloud.shared.settings));
      hers.reconnect();
      await pass(150_000);
      rename(hers, 1, 'Bath');
    },
    (home) => [names('rooms')(home), names('devices')(home)],
    [
      ['Hall', 'Bath', 'Room 2'],
      ['Lamp 0', 'Lamp 1', 'Lamp 2'],
    ],
  ],
  [
    'the cloud goes back to how it was before she set up three lamps, and renamed a room',
    async () => {
      rename(his, 0, 'Hall');
      await pass(60_000);
      const backup = structuredClone(home.cloud.shared.settings);
      const { addDevice, updateDevice } = hers.deviceActions;
      for (const localDeviceId of ['lamp3', 'lamp4', 'lamp5']) {
        const lamp = { ...hers.store.getState().devices.lamp0!, localDeviceId };
        tell(hers, addDevice(lamp), updateDevice({ localDeviceId, name: localDeviceId }));
      }
      rename(hers, 1, 'Bath');
      await pass(60_000);
      home.cloud.write(backup);
      his.reconnect();
      await pass(30_000);
    },
    (home) => [names('rooms')(home), names('devices')(home)],
    [
      ['Hall', 'Bath', 'Room 2'],
      ['Lamp 0', 'Lamp 1', 'Lamp 2', 'lamp3', 'lamp4', 'lamp5'],
    ],
  ],
  ...[false, true].map(
    (isStrict): Case => [
      `she removes all lamps while he is away, and the cloud ${isStrict ? 'forgets' : 'keeps'} the times`,
      async () => {
        home.cloud.isStrict = isStrict;
        rename(his, 0, 'Hall');
        await pass(60_000);
        home.putAway(his);
        const lamps = ['lamp0', 'lamp1', 'lamp2'];
        tell(hers, ...lamps.map((localDeviceId) => hers.deviceActions.removeDevice({ localDeviceId })));
        await pass(60_000);
        home.putAway(hers);
        his = await home.open('A');
        await pass(150_000);
        rename(his, 1, 'Bath');
        await pass(60_000);
      },
      names('devices'),
      [],
    ],
  ),
  [
    'another client removes the automations, of which alone the home consists',
    async () => {
      const { settings } = home.cloud.shared;
      home.cloud.write({ ...withoutLists(settings), automations: settings.automations });
      his.reconnect();
      await pass(10_000);
      tell(his, his.appActions.setIsAlexaLinked(true));
      await pass(60_000);
      home.cloud.write({ automations: [] });
    },
    names('automations'),
    [],
  ],
  [
    'for a minute, the cloud lacks the effects, and he changes one',
    async () => {
      const change = (label: string) =>
        his.run(() => his.changeEffects(([effect]) => ({ ...effect!, label }))).catch(() => {});
      void change('Fire');
      await pass(60_000);
      const mend = spoil('/effects', () => []);
      his.reconnect();
      await pass(1000);
      void change('Water');
      await pass(60_000);
      mend();
    },
    fieldOf('effects', 'label'),
    ['Fire', 'Effect 1', 'Effect 2'],
  ],
  [
    'the maker of the effects withdraws them',
    async () => {
      home.cloud.shared.effects = [];
      for (const phone of [his, hers, await home.open('C')]) phone.reconnect();
      await pass(200_000);
    },
    fieldOf('effects', 'label'),
    [],
  ],
  [
    'she removes a room while he is away, and the cloud has rounded the time at which it was made',
    async () => {
      home.cloud.rewrite = ({ settings: { configuration } }) =>
        Object.assign(configuration, shorten(configuration, 13));
      tell(hers, hers.roomActions.addRoom(room('Attic')));
      await pass(60_000);
      home.putAway(his);
      tell(hers, hers.roomActions.removeRoom(roomOf(hers, 3).id));
      await pass(60_000);
      his = await home.open('A');
    },
    names('rooms'),
    ['Room 0', 'Room 1', 'Room 2'],
  ],
  [
    'he changes a routine that she has removed meanwhile, and another one has its number',
    async () => {
      home.putAway(his);
      tell(hers, hers.routineActions.deleteRoutine(201));
      await pass(120_000);
      make(hers, 201, 'Party');
      await pass(60_000);
      home.cloud.setMood('A', { reading: 2000 });
      his = await home.open('A');
      await pass(300);
      change(his, 201, { hour: 5 });
    },
    ({ routines }) => routines.map(({ name, hour }) => `${name} ${hour}`),
    ['Party 7', 'Routine 1 7', 'Routine 2 7'],
  ],
  [
    'both make a routine, and both get one number',
    () => {
      make(his, 204, 'His');
      make(hers, 204, 'Hers');
    },
    (home) => [...(names('routines')(home) as string[])].sort(),
    ['Hers', 'His', 'Routine 0', 'Routine 1', 'Routine 2'],
  ],
  [
    'both move a lamp at once, and he takes it out of its room afterwards',
    async () => {
      move(his, 0, 1);
      move(hers, 0, 2);
      await pass(120_000);
      const room = his.store.getState().rooms.list.find(({ devices }) => devices.length > 1)!;
      const device = room.devices.find(({ localDeviceId }) => localDeviceId === 'lamp0')!;
      tell(his, his.roomActions.removeDeviceFromRoom({ id: room.id, device }));
    },
    fieldOf('rooms', 'devices'),
    [[], ['lamp1'], ['lamp2']],
  ],
  [
    'his phone lay in a drawer for longer than anybody remembers what was removed',
    async () => {
      rename(his, 1, 'Bath');
      void his.run(() => his.changeEffects(([effect]) => ({ ...effect!, label: 'Fire' })));
      await pass(60_000);
      report(his, 'lamp2');
      home.putAway(his);
      tell(
        hers,
        hers.roomActions.removeRoom('Room 1'),
        hers.deviceActions.removeDevice({ localDeviceId: 'lamp2' }),
      );
      void hers.run(() => hers.changeEffects(([effect]) => effect!.id));
      await pass(60_000);
      home.putAway(hers);
      home.putAway(await home.open('C'));
      await pass(70 * 24 * HOUR_MS);
      hers = await home.open('B');
      await pass(60_000);
      rename(hers, 0, 'Hall');
      await pass(60_000);
      home.cloud.setMood('A', { reading: 1500 });
      his = await home.open('A');
      // He hears of it before he has read anything.
      rename(hers, 1, 'Attic');
      await pass(60_000);
    },
    (home) => [names('rooms')(home), names('devices')(home), fieldOf('effects', 'label')(home)],
    [
      ['Hall', 'Attic'],
      ['Lamp 0', 'Lamp 1'],
      ['Effect 1', 'Effect 2'],
    ],
  ],
  [
    'another client removes a lamp that has just told his phone something',
    async () => {
      rename(his, 0, 'Hall');
      await pass(60_000);
      report(his, 'lamp1');
      const { devices } = home.cloud.shared.settings;
      home.cloud.write({ devices: devices.filter(({ name }) => name !== 'Lamp 1'), configuration: {} });
    },
    names('devices'),
    ['Lamp 0', 'Lamp 2'],
  ],
  [
    'she starts a timer anew while his phone notes the end of its last run',
    async () => {
      const timer = hers.store.getState().timers[1]!;
      void hers.run(() => hers.startTimer({ ...timer, duration: 20_000 }));
      await pass(19_500);
      home.cloud.setMood('B', { saving: 3000 });
      hers.channel.isDead = true;
      await pass(600);
      void hers.run(() => hers.startTimer({ ...timer, duration: 2 * HOUR_MS }));
    },
    ({ timers }) => timers.map(({ runningUntil }) => Boolean(runningUntil)),
    [true, false, false],
  ],
  [
    'he can read the cloud and not save there',
    async () => {
      refuse(his);
      change(his, 201, { isEnabled: false });
      tell(his, his.routineActions.deleteRoutine(202));
      await pass(60_000);
    },
    switches,
    ['Routine 0 false', 'Routine 2 true'],
  ],
  [
    'he switches a routine off and locks his phone while her save takes seconds',
    async () => {
      home.cloud.setMood('B', { saving: 3000 });
      move(hers, 0, 1);
      await pass(500);
      change(his, 201, { isEnabled: false });
      await pass(1000);
      home.putAway(his);
      await pass(60_000);
    },
    switches,
    ['Routine 0 false', 'Routine 1 true', 'Routine 2 true'],
  ],
  [
    'he switches her new routine off a second later, and the cloud answers late',
    async () => {
      home.cloud.setMood('A', { behind: 4500, reading: 500 });
      home.cloud.setMood('B', { behind: 3000, reading: 500 });
      make(hers, 204, 'Hers');
      await pass(1000);
      change(his, 204, { isEnabled: false });
    },
    switches,
    ['Routine 0 true', 'Routine 1 true', 'Routine 2 true', 'Hers false'],
  ],
  [
    'his new room is written over, and he can save nothing for half a minute',
    async () => {
      home.cloud.setMood('B', { behind: 4500, saving: 1500 });
      rename(hers, 0, 'Hall');
      tell(his, his.roomActions.addRoom({ ...roomOf(his, 0), id: 'new', name: 'New', devices: [] }));
      await pass(700);
      refuse(his);
      await pass(30_000);
    },
    names('rooms'),
    ['New', 'Hall', 'Room 1', 'Room 2'],
  ],
  [
    'both change one effect in the same moment',
    () => {
      const edit = (phone: VirtualPhone, fields: object) =>
        phone.run(() =>
          phone.changeEffects((effects) => {
            const opened = effects.find(({ id }) => id === 150)!;
            return phone.joinEffect(150, opened, { ...opened, ...fields }, effects);
          }),
        );
      void edit(his, { label: 'Fire' });
      void edit(hers, { colors: ['#ffffff'] });
    },
    ({ effects: [effect] }) => [effect!.label, effect!.colors],
    ['Fire', ['#ffffff']],
  ],
  [
    'all three make an effect in the same moment, and their requests overtake each other',
    async () => {
      const random = createRandom(334);
      home.cloud.way = () => 5000 * random();
      for (const phone of [his, hers, await home.open('C')]) void makeEffect(phone);
      await pass(120_000);
    },
    (home) => (fieldOf('effects', 'label')(home) as string[]).sort(),
    ['A', 'B', 'C', 'Effect 0', 'Effect 1', 'Effect 2'],
  ],
  [
    'the cloud writes the names of automations in capitals',
    () => {
      home.cloud.rewrite = ({ settings }) => {
        for (const automation of settings.automations) automation.name = automation.name?.toUpperCase();
      };
      void his.run(() => his.saveAutomation('a0', (stored) => ({ ...stored!, name: 'Evening' })));
    },
    ({ automations }) => automations.map(({ name }) => String(name).toUpperCase()),
    ['EVENING', 'AUTOMATION 1', 'AUTOMATION 2'],
  ],
  ...[13, 14, 15].map(
    (digits): Case => [
      `the cloud keeps ${digits} digits of a number, and a lamp has always something to tell`,
      () => {
        home.cloud.rewrite = ({ settings: { configuration } }) =>
          Object.assign(configuration, shorten(configuration, digits));
        make(his, 204, 'His');
        void his.run(() => his.saveAutomation('a0', (stored) => ({ ...stored!, name: 'Evening' })));
        tell(his, his.deviceActions.updateDevice({ localDeviceId: 'lamp0', name: 'Lamp' }));
        setInterval(() => report(his, 'lamp0'), 5000);
      },
      names('routines'),
      ['Routine 0', 'Routine 1', 'Routine 2', 'His'],
    ],
  ),
  [
    'the cloud takes the settings, and never lets him remove an automation or an effect',
    () => {
      treatSavedApart(async () => ({ status: 400, headers: {}, body: new Uint8Array() }));
      removeBoth();
    },
    ({ automations, effects }) => [automations.length, effects.length],
    [3, 3],
  ],
  [
    'a routine that he has changed makes no sense for a while',
    async () => {
      change(his, 201, { hour: 5 });
      await pass(60_000);
      const [first, ...others] = home.cloud.shared.settings.routines as object[];
      home.cloud.write({ routines: [{ ...first, tasks: '' }, ...others] });
      his.reconnect();
      await pass(60_000);
      change(his, 202, { hour: 6 });
      await pass(60_000);
      home.cloud.write({ routines: [first, ...home.cloud.shared.settings.routines.slice(1)] });
    },
    fieldOf('routines', 'hour'),
    [5, 6, 7],
  ],
  [
    'another client changes what he has changed, and drops what the phones say of that',
    async () => {
      rename(his, 0, 'Hall');
      await pass(60_000);
      const { rooms } = home.cloud.shared.settings;
      home.cloud.write({ rooms: [{ ...rooms[0]!, name: 'Attic' }, ...rooms.slice(1)], configuration: {} });
    },
    names('rooms'),
    ['Attic', 'Room 1', 'Room 2'],
  ],
  [
    'she links a voice assistant, and he renames a room before the cloud tells him of that',
    async () => {
      home.cloud.setMood('A', { behind: 4500 });
      tell(hers, hers.appActions.setIsAlexaLinked(true));
      await pass(1000);
      rename(his, 0, 'Hall');
    },
    ({ settings }) => settings.map(({ isAlexaLinked }) => isAlexaLinked),
    [true],
  ],
  [
    'another client makes a routine with the number of one that he has removed',
    async () => {
      tell(his, his.routineActions.deleteRoutine(203));
      await pass(60_000);
      const { routines } = home.cloud.shared.settings;
      home.cloud.write({ routines: [...routines, routine(203, 'Party', 'lamp0')] });
    },
    names('routines'),
    ['Routine 0', 'Routine 1', 'Party'],
  ],
  [
    'the cloud takes nothing from him while he removes an automation and an effect',
    async () => {
      home.cloud.setMood('A', { refusal: 503 });
      removeBoth();
      await pass(60_000);
    },
    ({ automations, effects }) => [automations.length, effects.length],
    [3, 3],
  ],
  [
    'both have something done when the same lamp is switched on, which the cloud takes only once',
    async () => {
      const device = { entityInfo: [roomOf(his, 0).devices[0]!], state: { power: true } };
      for (const { run, saveAutomation, name } of [his, hers]) {
        const made = {
          id: name,
          name: 'Welcome',
          isEnabled: true,
          triggers: [{ device }],
          conditions: [],
          actions: [],
        };
        void run(() => saveAutomation(name, () => made as never)).catch(() => {});
      }
      await pass(600_000);
    },
    ({ automations }) => automations.filter(({ name }) => name === 'Welcome').length,
    1,
  ],
])('%s', async (_, live, look, expected) => {
  await live();
  expect(await home.settle()).toBe(0);
  for (const version of home.versions) expect(look(tidyHome(version))).toEqual(expected);
});

it('shows on all phones what the cloud takes after nobody has waited for it any more', async () => {
  treatSavedApart(async (save) => {
    setTimeout(save, 14_000);
    await sleep(11_000);
    throw new Error('Network Error');
  });
  const saved = his.run(() => his.saveAutomation('a0', (stored) => ({ ...stored!, name: 'Evening' })));
  await Promise.all([expect(saved).rejects.toThrow(), pass(60_000)]);
  for (const version of home.versions) expect(names('automations')(tidyHome(version))).toContain('Evening');
});

it('keeps the effects that two make in the same moment, although both put their phones away at once', async () => {
  const random = createRandom(1);
  home.cloud.way = () => 1500 * random();
  for (const phone of [his, hers]) void makeEffect(phone).then(() => home.putAway(phone));
  await pass(60_000);
  expect(home.cloud.shared.effects.map(({ label }) => label)).toEqual(expect.arrayContaining(['A', 'B']));
});

it('tells him that his effect is not saved if the cloud goes away while that looks for another number', async () => {
  home.cloud.setMood('A', { saving: 2000 });
  let outcome: unknown;
  makeEffect(his).then(
    () => (outcome = 'saved'),
    () => (outcome = 'failed'),
  );
  await pass(10);
  void makeEffect(hers);
  await pass(1000);
  const answer = home.cloud.answer.bind(home.cloud);
  home.cloud.answer = async (who, request) => {
    if (who !== 'A' || request.method !== 'GET') return answer(who, request);
    await sleep(10);
    throw new Error('Network Error');
  };
  await pass(5000);
  expect(outcome).toBe('failed');
});

it('tells the next user of a phone nothing of a home that is still being saved', async () => {
  const told: unknown[] = [];
  home.cloud.hear = (_who, _event, payload) => told.push(payload);
  home.cloud.setMood('A', { saving: 4000 });
  his.run(() => his.saveAutomation('a0', () => undefined)).catch(() => {});
  await pass(1000);
  const { setAccountToken, updateProfile } = his.accountActions;
  tell(his, ...leavingActions(), setAccountToken('another'), updateProfile({ smoId: 'another' }));
  await pass(10_000);
  expect(told).toEqual([]);
});

it('looks once more if he hears of her change while he waits for an answer that is older', async () => {
  home.cloud.setMood('A', { reading: 9000, behind: 4500 });
  his.reconnect();
  await pass(5500);
  hers.channel.isDead = true;
  rename(hers, 0, 'Hall');
  await pass(500);
  hers.reconnect();
  await pass(2500);
  home.cloud.setMood('A', { reading: 100 });
  await pass(60_000);
  expect(roomOf(his, 0).name).toBe('Hall');
});

async function removeEffects(): Promise<void> {
  for (const { id } of home.cloud.shared.effects) void hers.run(() => hers.changeEffects(() => id));
  await pass(60_000);
}

it.each<[what: string, live: () => unknown]>([
  [
    'while his phone heard nothing',
    async () => {
      rename(his, 0, 'Hall');
      await pass(60_000);
      his.channel.isDead = true;
      await removeEffects();
    },
  ],
  [
    'and the cloud forgets the times',
    async () => {
      home.cloud.isStrict = true;
      his.channel.isDead = true;
      await removeEffects();
    },
  ],
  [
    'longer ago than anybody remembers',
    async () => {
      home.putAway(his);
      await removeEffects();
      for (const phone of [hers, await home.open('C')]) home.putAway(phone);
      await pass(70 * 24 * HOUR_MS);
      his = await home.open('A');
    },
  ],
])('lets him make an effect at once after she has removed all others %s', async (_, live) => {
  await live();
  void makeEffect(his).catch(() => {});
  await pass(1000);
  expect(his.store.getState().effects.list.map(({ label }) => label)).toEqual(['A']);
});

it('leaves the effect alone that she changes while he logs in and the cloud is slow', async () => {
  const relabel = (label: string) =>
    void hers.run(() => hers.changeEffects(([effect]) => ({ ...effect!, label })));
  relabel('Fire');
  await pass(60_000);
  const answer = home.cloud.answer.bind(home.cloud);
  home.cloud.answer = async (who, request) => {
    if (who === 'A' && request.url.endsWith('/effects')) await sleep(5000);
    return answer(who, request);
  };
  // He is told of the home as it was before, and of the effects as they are after.
  home.cloud.setMood('A', { reading: 6500 });
  tell(his, ...leavingActions());
  his.logIn();
  his.channel.isDead = true;
  await pass(500);
  home.cloud.setMood('A', { reading: 1600 });
  relabel('Water');
  await pass(2000);
  for (const phone of [hers, await home.open('C')]) home.putAway(phone);
  await pass(60_000);
  expect(home.cloud.shared.effects[0]!.label).toBe('Water');
});

it('serves him who begins to wait while the first good answer after a failure is on its way', async () => {
  await pass(60_000);
  home.cloud.setMood('A', { reading: 1000 });
  const mend = spoil('/settings', () => 'nonsense');
  his.run(() => his.homeExchange.run().catch(() => {}));
  await pass(1500);
  mend();
  await pass(1000);
  let isServed = false;
  void his.run(() => his.homeExchange.untilRead().then(() => (isServed = true)));
  await pass(60_000);
  expect(isServed).toBe(true);
});
