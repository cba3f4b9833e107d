import type { UnknownAction } from '@reduxjs/toolkit';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { logoutActions } from '#/communication/cloud/api/logoutActions';
import { createRandom } from '#/communication/managers/testing/createRandom';
import { isRecord } from '#/core/isRecord';
import { mapEntries } from '#/core/mapEntries';
import { sleep } from '#/core/time';
import type { Routine } from '#/devices/schedules/routinesSlice';
import type { HttpAnswer } from '#/platform/http';
import type { SettingsDocument } from '../../simulated-home/cloud/cloudData';
import { room, routine } from './testing/newRecords';
import { type Kind, normalizeHome } from './testing/normalizeHome';
import type { SharedHome } from './testing/virtualHome/sharedHome';
import type { VirtualPhone } from './testing/virtualHome/startVirtualPhone';
import { VirtualHome } from './testing/virtualHome/VirtualHome';
import { passTime, startVirtualTime } from './testing/virtualHome/virtualTime';

const HOUR_MS = 3_600_000;

let home: VirtualHome;
let hisPhone: VirtualPhone;
let herPhone: VirtualPhone;
let endVirtualTime: () => void;
beforeEach(async () => {
  endVirtualTime = startVirtualTime(1);
  home = new VirtualHome();
  await home.start();
  hisPhone = await home.open('A');
  herPhone = await home.open('B');
});
afterEach(() => {
  home.end();
  endVirtualTime();
});

/** Dispatches actions on a phone, as its user would. */
const dispatchOn = ({ run, store }: VirtualPhone, ...actions: UnknownAction[]) =>
  run(() => actions.forEach(store.dispatch));
const roomOf = ({ store }: VirtualPhone, index: number) => store.getState().rooms.list[index]!;
const rename = (phone: VirtualPhone, index: number, name: string) =>
  dispatchOn(phone, phone.roomActions.updateRoom({ ...roomOf(phone, index), name }));
const change = (phone: VirtualPhone, id: number, fields: Partial<Routine>) =>
  dispatchOn(
    phone,
    phone.routineActions.updateRoutine({ ...phone.store.getState().routines[id]!, ...fields }),
  );
/** Simulates a report from a device. Reports are uploaded with the next change. */
const report = (phone: VirtualPhone, localDeviceId: string) =>
  dispatchOn(phone, phone.deviceActions.updateDevice({ localDeviceId, openSlotCount: Date.now() }));
const make = (phone: VirtualPhone, id: number, name: string) =>
  dispatchOn(phone, phone.routineActions.addRoutine(routine(id, name, 'lamp0')));
const makeEffect = ({ run, name: label, findFreeNumber, changeEffects }: VirtualPhone) =>
  run(() => changeEffects(() => ({ id: findFreeNumber('effects'), label, colors: [], commands: label })));
function move(phone: VirtualPhone, from: number, to: number) {
  const { removeDeviceFromRoom, addDeviceToRoom } = phone.roomActions;
  const device = roomOf(phone, from).devices[0]!;
  dispatchOn(
    phone,
    removeDeviceFromRoom({ id: roomOf(phone, from).id, device }),
    addDeviceToRoom({ id: roomOf(phone, to).id, device }),
  );
}

/** Makes the cloud refuse all saves of a phone, and closes its live channel. The phone can still read. */
const refuseSaves = ({ name, channel }: VirtualPhone) => {
  home.cloud.setConditions(name, { refusal: 503 });
  channel.connected = false;
};

/**
 * Intercepts requests that save automations or effects. `handle` decides when, and whether, each of them is carried
 * out.
 */
function interceptSeparateSaves(handle: (save: () => Promise<HttpAnswer>) => Promise<HttpAnswer>): void {
  const answer = home.cloud.answer.bind(home.cloud);
  home.cloud.answer = (phone, request) => {
    const save = () => answer(phone, request);
    const isSeparateSave = request.method !== 'GET' && /automation-service|effects/.test(request.url);
    return isSeparateSave ? handle(save) : save();
  };
}

/** Changes the cloud's responses to GET requests for this path. Returns a function that restores them. */
function changeResponses(path: string, change: (answer: never) => unknown): () => void {
  const { answer } = home.cloud;
  home.cloud.answer = async (phone, request) => {
    const response = await answer.call(home.cloud, phone, request);
    if (request.method !== 'GET' || !request.url.endsWith(path)) return response;
    const changed = change(JSON.parse(new TextDecoder().decode(response.body as Uint8Array)) as never);
    return { ...response, body: new TextEncoder().encode(JSON.stringify(changed)) };
  };
  return () => {
    home.cloud.answer = answer;
  };
}

const withoutLists = (settings: SettingsDocument): Partial<SettingsDocument> =>
  mapEntries({ ...settings }, (part) => (Array.isArray(part) ? [] : part));

/** Removes an automation and an effect on his phone. Failures are ignored. */
function removeBoth(): void {
  void hisPhone.run(() => hisPhone.saveAutomation('a0', () => undefined)).catch(() => {});
  void hisPhone.run(() => hisPhone.changeEffects(() => 150)).catch(() => {});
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

type Case = [name: string, act: () => unknown, look: Look, expected: unknown];

it.each<Case>([
  [
    'another client, which saves no change times, removes a room that he renamed an hour ago',
    async () => {
      rename(hisPhone, 1, 'Bath');
      await passTime(HOUR_MS);
      const { rooms } = home.cloud.shared.settings;
      home.cloud.write({ rooms: rooms.filter(({ name }) => name !== 'Bath') });
    },
    names('rooms'),
    ['Room 0', 'Room 2'],
  ],
  [
    'the cloud briefly lacks the lamp that he has renamed',
    async () => {
      dispatchOn(hisPhone, hisPhone.deviceActions.updateDevice({ localDeviceId: 'lamp1', name: 'Lamp' }));
      await passTime(60_000);
      const restore = changeResponses('/settings', ({ devices, ...settings }: SettingsDocument) => ({
        ...settings,
        devices: devices.filter(({ name }) => name !== 'Lamp'),
      }));
      hisPhone.reconnect();
      await passTime(10_000);
      restore();
    },
    names('devices'),
    ['Lamp 0', 'Lamp 2', 'Lamp'],
  ],
  [
    'he comes back after she set up a lamp, and renames a room while the cloud briefly returns empty lists',
    async () => {
      rename(hisPhone, 0, 'Hall');
      await passTime(60_000);
      home.closeApp(hisPhone);
      const { addDevice, updateDevice } = herPhone.deviceActions;
      const lamp = { ...herPhone.store.getState().devices.lamp0!, localDeviceId: 'lamp3' };
      dispatchOn(herPhone, addDevice(lamp), updateDevice({ localDeviceId: 'lamp3', name: 'Lamp 3' }));
      rename(herPhone, 1, 'Bath');
      await passTime(60_000);
      const restore = changeResponses('/settings', withoutLists);
      hisPhone = await home.open('A');
      await passTime(5000);
      rename(hisPhone, 2, 'Attic');
      await passTime(5000);
      restore();
    },
    (home) => [names('rooms')(home), names('devices')(home)],
    [
      ['Hall', 'Bath', 'Attic'],
      ['Lamp 0', 'Lamp 1', 'Lamp 2', 'Lamp 3'],
    ],
  ],
  [
    'the cloud loses all lists for good',
    async () => {
      rename(hisPhone, 0, 'Hall');
      await passTime(60_000);
      home.cloud.write(withoutLists(home.cloud.shared.settings));
      herPhone.reconnect();
      await passTime(150_000);
      rename(herPhone, 1, 'Bath');
    },
    (home) => [names('rooms')(home), names('devices')(home)],
    [
      ['Hall', 'Bath', 'Room 2'],
      ['Lamp 0', 'Lamp 1', 'Lamp 2'],
    ],
  ],
  [
    'the cloud is restored from a backup that lacks three lamps of hers, and the new name of a room',
    async () => {
      rename(hisPhone, 0, 'Hall');
      await passTime(60_000);
      const backup = structuredClone(home.cloud.shared.settings);
      const { addDevice, updateDevice } = herPhone.deviceActions;
      for (const localDeviceId of ['lamp3', 'lamp4', 'lamp5']) {
        const lamp = { ...herPhone.store.getState().devices.lamp0!, localDeviceId };
        dispatchOn(herPhone, addDevice(lamp), updateDevice({ localDeviceId, name: localDeviceId }));
      }
      rename(herPhone, 1, 'Bath');
      await passTime(60_000);
      home.cloud.write(backup);
      hisPhone.reconnect();
      await passTime(30_000);
    },
    (home) => [names('rooms')(home), names('devices')(home)],
    [
      ['Hall', 'Bath', 'Room 2'],
      ['Lamp 0', 'Lamp 1', 'Lamp 2', 'lamp3', 'lamp4', 'lamp5'],
    ],
  ],
  ...[false, true].map(
    (dropsUnknownFields): Case => [
      `she removes all lamps while he is away, and the cloud ${dropsUnknownFields ? 'forgets' : 'keeps'} the change times`,
      async () => {
        home.cloud.dropsUnknownFields = dropsUnknownFields;
        rename(hisPhone, 0, 'Hall');
        await passTime(60_000);
        home.closeApp(hisPhone);
        const lamps = ['lamp0', 'lamp1', 'lamp2'];
        dispatchOn(
          herPhone,
          ...lamps.map((localDeviceId) => herPhone.deviceActions.removeDevice({ localDeviceId })),
        );
        await passTime(60_000);
        home.closeApp(herPhone);
        hisPhone = await home.open('A');
        await passTime(150_000);
        rename(hisPhone, 1, 'Bath');
        await passTime(60_000);
      },
      names('devices'),
      [],
    ],
  ),
  [
    'another client removes all automations of a home that has nothing else',
    async () => {
      const { settings } = home.cloud.shared;
      home.cloud.write({ ...withoutLists(settings), automations: settings.automations });
      hisPhone.reconnect();
      await passTime(10_000);
      dispatchOn(hisPhone, hisPhone.appActions.setIsAlexaLinked(true));
      await passTime(60_000);
      home.cloud.write({ automations: [] });
    },
    names('automations'),
    [],
  ],
  [
    'he changes an effect while the cloud returns none for a minute',
    async () => {
      const change = (label: string) =>
        hisPhone.run(() => hisPhone.changeEffects(([effect]) => ({ ...effect!, label }))).catch(() => {});
      void change('Fire');
      await passTime(60_000);
      const restore = changeResponses('/effects', () => []);
      hisPhone.reconnect();
      await passTime(1000);
      void change('Water');
      await passTime(60_000);
      restore();
    },
    fieldOf('effects', 'label'),
    ['Fire', 'Effect 1', 'Effect 2'],
  ],
  [
    'the maker withdraws all effects',
    async () => {
      home.cloud.shared.effects = [];
      for (const phone of [hisPhone, herPhone, await home.open('C')]) phone.reconnect();
      await passTime(200_000);
    },
    fieldOf('effects', 'label'),
    [],
  ],
  [
    'she removes a room while he is away, and the cloud has rounded the time of the room’s creation',
    async () => {
      home.cloud.rewrite = ({ settings: { configuration } }) =>
        Object.assign(configuration, shorten(configuration, 13));
      dispatchOn(herPhone, herPhone.roomActions.addRoom(room('Attic')));
      await passTime(60_000);
      home.closeApp(hisPhone);
      dispatchOn(herPhone, herPhone.roomActions.removeRoom(roomOf(herPhone, 3).id));
      await passTime(60_000);
      hisPhone = await home.open('A');
    },
    names('rooms'),
    ['Room 0', 'Room 1', 'Room 2'],
  ],
  [
    'he changes a routine that she has replaced by another one with the same number',
    async () => {
      home.closeApp(hisPhone);
      dispatchOn(herPhone, herPhone.routineActions.deleteRoutine(201));
      await passTime(120_000);
      make(herPhone, 201, 'Party');
      await passTime(60_000);
      home.cloud.setConditions('A', { readDelay: 2000 });
      hisPhone = await home.open('A');
      await passTime(300);
      change(hisPhone, 201, { hour: 5 });
    },
    ({ routines }) => routines.map(({ name, hour }) => `${name} ${hour}`),
    ['Party 7', 'Routine 1 7', 'Routine 2 7'],
  ],
  [
    'both create a routine, and both get the same number',
    () => {
      make(hisPhone, 204, 'His');
      make(herPhone, 204, 'Hers');
    },
    (home) => [...(names('routines')(home) as string[])].sort(),
    ['Hers', 'His', 'Routine 0', 'Routine 1', 'Routine 2'],
  ],
  [
    'both move a lamp at the same time, and he then removes it from its room',
    async () => {
      move(hisPhone, 0, 1);
      move(herPhone, 0, 2);
      await passTime(120_000);
      const room = hisPhone.store.getState().rooms.list.find(({ devices }) => devices.length > 1)!;
      const device = room.devices.find(({ localDeviceId }) => localDeviceId === 'lamp0')!;
      dispatchOn(hisPhone, hisPhone.roomActions.removeDeviceFromRoom({ id: room.id, device }));
    },
    fieldOf('rooms', 'devices'),
    [[], ['lamp1'], ['lamp2']],
  ],
  [
    'his phone was off for longer than phones remember removals',
    async () => {
      rename(hisPhone, 1, 'Bath');
      void hisPhone.run(() => hisPhone.changeEffects(([effect]) => ({ ...effect!, label: 'Fire' })));
      await passTime(60_000);
      report(hisPhone, 'lamp2');
      home.closeApp(hisPhone);
      dispatchOn(
        herPhone,
        herPhone.roomActions.removeRoom('Room 1'),
        herPhone.deviceActions.removeDevice({ localDeviceId: 'lamp2' }),
      );
      void herPhone.run(() => herPhone.changeEffects(([effect]) => effect!.id));
      await passTime(60_000);
      home.closeApp(herPhone);
      home.closeApp(await home.open('C'));
      await passTime(70 * 24 * HOUR_MS);
      herPhone = await home.open('B');
      await passTime(60_000);
      rename(herPhone, 0, 'Hall');
      await passTime(60_000);
      home.cloud.setConditions('A', { readDelay: 1500 });
      hisPhone = await home.open('A');
      // His phone is notified of this change before it has read anything from the cloud.
      rename(herPhone, 1, 'Attic');
      await passTime(60_000);
    },
    (home) => [names('rooms')(home), names('devices')(home), fieldOf('effects', 'label')(home)],
    [
      ['Hall', 'Attic'],
      ['Lamp 0', 'Lamp 1'],
      ['Effect 1', 'Effect 2'],
    ],
  ],
  [
    'another client removes a lamp that has just sent his phone a report',
    async () => {
      rename(hisPhone, 0, 'Hall');
      await passTime(60_000);
      report(hisPhone, 'lamp1');
      const { devices } = home.cloud.shared.settings;
      home.cloud.write({ devices: devices.filter(({ name }) => name !== 'Lamp 1'), configuration: {} });
    },
    names('devices'),
    ['Lamp 0', 'Lamp 2'],
  ],
  [
    'she restarts a timer while his phone records the end of its last run',
    async () => {
      const timer = herPhone.store.getState().timers[1]!;
      void herPhone.run(() => herPhone.startTimer({ ...timer, duration: 20_000 }));
      await passTime(19_500);
      home.cloud.setConditions('B', { saveDelay: 3000 });
      herPhone.channel.isDead = true;
      await passTime(600);
      void herPhone.run(() => herPhone.startTimer({ ...timer, duration: 2 * HOUR_MS }));
    },
    ({ timers }) => timers.map(({ runningUntil }) => Boolean(runningUntil)),
    [true, false, false],
  ],
  [
    'he can read from the cloud, but not save',
    async () => {
      refuseSaves(hisPhone);
      change(hisPhone, 201, { isEnabled: false });
      dispatchOn(hisPhone, hisPhone.routineActions.deleteRoutine(202));
      await passTime(60_000);
    },
    switches,
    ['Routine 0 false', 'Routine 2 true'],
  ],
  [
    'he switches a routine off and locks his phone while her save takes seconds',
    async () => {
      home.cloud.setConditions('B', { saveDelay: 3000 });
      move(herPhone, 0, 1);
      await passTime(500);
      change(hisPhone, 201, { isEnabled: false });
      await passTime(1000);
      home.closeApp(hisPhone);
      await passTime(60_000);
    },
    switches,
    ['Routine 0 false', 'Routine 1 true', 'Routine 2 true'],
  ],
  [
    'he switches her new routine off a second later, and the cloud’s responses are out of date',
    async () => {
      home.cloud.setConditions('A', { behind: 4500, readDelay: 500 });
      home.cloud.setConditions('B', { behind: 3000, readDelay: 500 });
      make(herPhone, 204, 'Hers');
      await passTime(1000);
      change(hisPhone, 204, { isEnabled: false });
    },
    switches,
    ['Routine 0 true', 'Routine 1 true', 'Routine 2 true', 'Hers false'],
  ],
  [
    'his new room is overwritten, and he can’t save anything for half a minute',
    async () => {
      home.cloud.setConditions('B', { behind: 4500, saveDelay: 1500 });
      rename(herPhone, 0, 'Hall');
      dispatchOn(
        hisPhone,
        hisPhone.roomActions.addRoom({ ...roomOf(hisPhone, 0), id: 'new', name: 'New', devices: [] }),
      );
      await passTime(700);
      refuseSaves(hisPhone);
      await passTime(30_000);
    },
    names('rooms'),
    ['New', 'Hall', 'Room 1', 'Room 2'],
  ],
  [
    'both change one effect at the same moment',
    () => {
      const edit = (phone: VirtualPhone, fields: object) =>
        phone.run(() =>
          phone.changeEffects((effects) => {
            const opened = effects.find(({ id }) => id === 150)!;
            return phone.mergeEffect(150, opened, { ...opened, ...fields }, effects);
          }),
        );
      void edit(hisPhone, { label: 'Fire' });
      void edit(herPhone, { colors: ['#ffffff'] });
    },
    ({ effects: [effect] }) => [effect!.label, effect!.colors],
    ['Fire', ['#ffffff']],
  ],
  [
    'all three create an effect at the same moment, and their requests arrive out of order',
    async () => {
      const random = createRandom(334);
      home.cloud.getRequestDelay = () => 5000 * random();
      for (const phone of [hisPhone, herPhone, await home.open('C')]) void makeEffect(phone);
      await passTime(120_000);
    },
    (home) => (fieldOf('effects', 'label')(home) as string[]).sort(),
    ['A', 'B', 'C', 'Effect 0', 'Effect 1', 'Effect 2'],
  ],
  [
    'the cloud changes the names of automations to capitals',
    () => {
      home.cloud.rewrite = ({ settings }) => {
        for (const automation of settings.automations) automation.name = automation.name?.toUpperCase();
      };
      void hisPhone.run(() => hisPhone.saveAutomation('a0', (stored) => ({ ...stored!, name: 'Evening' })));
    },
    ({ automations }) => automations.map(({ name }) => String(name).toUpperCase()),
    ['EVENING', 'AUTOMATION 1', 'AUTOMATION 2'],
  ],
  ...[13, 14, 15].map(
    (digits): Case => [
      `the cloud keeps ${digits} digits of a number, and a lamp sends reports all the time`,
      () => {
        home.cloud.rewrite = ({ settings: { configuration } }) =>
          Object.assign(configuration, shorten(configuration, digits));
        make(hisPhone, 204, 'His');
        void hisPhone.run(() => hisPhone.saveAutomation('a0', (stored) => ({ ...stored!, name: 'Evening' })));
        dispatchOn(hisPhone, hisPhone.deviceActions.updateDevice({ localDeviceId: 'lamp0', name: 'Lamp' }));
        setInterval(() => report(hisPhone, 'lamp0'), 5000);
      },
      names('routines'),
      ['Routine 0', 'Routine 1', 'Routine 2', 'His'],
    ],
  ),
  [
    'the cloud accepts the settings, but never lets him remove an automation or an effect',
    () => {
      interceptSeparateSaves(async () => ({ status: 400, headers: {}, body: new Uint8Array() }));
      removeBoth();
    },
    ({ automations, effects }) => [automations.length, effects.length],
    [3, 3],
  ],
  [
    'a routine that he has changed is malformed for a while',
    async () => {
      change(hisPhone, 201, { hour: 5 });
      await passTime(60_000);
      const [first, ...others] = home.cloud.shared.settings.routines as object[];
      home.cloud.write({ routines: [{ ...first, tasks: '' }, ...others] });
      hisPhone.reconnect();
      await passTime(60_000);
      change(hisPhone, 202, { hour: 6 });
      await passTime(60_000);
      home.cloud.write({ routines: [first, ...home.cloud.shared.settings.routines.slice(1)] });
    },
    fieldOf('routines', 'hour'),
    [5, 6, 7],
  ],
  [
    'another client changes a room that he has renamed, and drops the times of all changes',
    async () => {
      rename(hisPhone, 0, 'Hall');
      await passTime(60_000);
      const { rooms } = home.cloud.shared.settings;
      home.cloud.write({ rooms: [{ ...rooms[0]!, name: 'Attic' }, ...rooms.slice(1)], configuration: {} });
    },
    names('rooms'),
    ['Attic', 'Room 1', 'Room 2'],
  ],
  [
    'she links a voice assistant, and he renames a room before the cloud’s responses include the link',
    async () => {
      home.cloud.setConditions('A', { behind: 4500 });
      dispatchOn(herPhone, herPhone.appActions.setIsAlexaLinked(true));
      await passTime(1000);
      rename(hisPhone, 0, 'Hall');
    },
    ({ settings }) => settings.map(({ isAlexaLinked }) => isAlexaLinked),
    [true],
  ],
  [
    'another client creates a routine with the number of one that he has removed',
    async () => {
      dispatchOn(hisPhone, hisPhone.routineActions.deleteRoutine(203));
      await passTime(60_000);
      const { routines } = home.cloud.shared.settings;
      home.cloud.write({ routines: [...routines, routine(203, 'Party', 'lamp0')] });
    },
    names('routines'),
    ['Routine 0', 'Routine 1', 'Party'],
  ],
  [
    'the cloud refuses all his saves while he removes an automation and an effect',
    async () => {
      home.cloud.setConditions('A', { refusal: 503 });
      removeBoth();
      await passTime(60_000);
    },
    ({ automations, effects }) => [automations.length, effects.length],
    [3, 3],
  ],
  [
    'both create an automation with the same trigger, which the cloud accepts only once',
    async () => {
      const device = { entityInfo: [roomOf(hisPhone, 0).devices[0]!], state: { power: true } };
      for (const { run, saveAutomation, name } of [hisPhone, herPhone]) {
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
      await passTime(600_000);
    },
    ({ automations }) => automations.filter(({ name }) => name === 'Welcome').length,
    1,
  ],
])('phones and cloud agree on the right home when %s', async (_, act, look, expected) => {
  await act();
  expect(await home.settle()).toBe(0);
  for (const version of home.versions) expect(look(normalizeHome(version))).toEqual(expected);
});

it('shows on all phones what the cloud has saved after the request timed out', async () => {
  interceptSeparateSaves(async (save) => {
    setTimeout(save, 14_000);
    await sleep(11_000);
    throw new Error('Network Error');
  });
  const saved = hisPhone.run(() =>
    hisPhone.saveAutomation('a0', (stored) => ({ ...stored!, name: 'Evening' })),
  );
  await Promise.all([expect(saved).rejects.toThrow(), passTime(60_000)]);
  for (const version of home.versions)
    expect(names('automations')(normalizeHome(version))).toContain('Evening');
});

it('keeps the effects that two users create at the same moment, although both close the app at once', async () => {
  const random = createRandom(1);
  home.cloud.getRequestDelay = () => 1500 * random();
  for (const phone of [hisPhone, herPhone]) void makeEffect(phone).then(() => home.closeApp(phone));
  await passTime(60_000);
  expect(home.cloud.shared.effects.map(({ label }) => label)).toEqual(expect.arrayContaining(['A', 'B']));
});

it('reports that his effect is not saved if the cloud goes down while the effect gets another number', async () => {
  home.cloud.setConditions('A', { saveDelay: 2000 });
  let outcome: unknown;
  makeEffect(hisPhone).then(
    () => (outcome = 'saved'),
    () => (outcome = 'failed'),
  );
  await passTime(10);
  void makeEffect(herPhone);
  await passTime(1000);
  const answer = home.cloud.answer.bind(home.cloud);
  home.cloud.answer = async (phone, request) => {
    if (phone !== 'A' || request.method !== 'GET') return answer(phone, request);
    await sleep(10);
    throw new Error('Network Error');
  };
  await passTime(5000);
  expect(outcome).toBe('failed');
});

it('sends the phone’s next user nothing about a home that is still being saved', async () => {
  const sent: unknown[] = [];
  home.cloud.receive = (_who, _event, payload) => sent.push(payload);
  home.cloud.setConditions('A', { saveDelay: 4000 });
  hisPhone.run(() => hisPhone.saveAutomation('a0', () => undefined)).catch(() => {});
  await passTime(1000);
  const { setAccountToken, updateProfile } = hisPhone.accountActions;
  dispatchOn(hisPhone, ...logoutActions(), setAccountToken('another'), updateProfile({ smoId: 'another' }));
  await passTime(10_000);
  expect(sent).toEqual([]);
});

it('reads again if it is notified of her change while an older response is still pending', async () => {
  home.cloud.setConditions('A', { readDelay: 9000, behind: 4500 });
  hisPhone.reconnect();
  await passTime(5500);
  herPhone.channel.isDead = true;
  rename(herPhone, 0, 'Hall');
  await passTime(500);
  herPhone.reconnect();
  await passTime(2500);
  home.cloud.setConditions('A', { readDelay: 100 });
  await passTime(60_000);
  expect(roomOf(hisPhone, 0).name).toBe('Hall');
});

async function removeEffects(): Promise<void> {
  for (const { id } of home.cloud.shared.effects) void herPhone.run(() => herPhone.changeEffects(() => id));
  await passTime(60_000);
}

it.each<[what: string, act: () => unknown]>([
  [
    'while his live channel was dead',
    async () => {
      rename(hisPhone, 0, 'Hall');
      await passTime(60_000);
      hisPhone.channel.isDead = true;
      await removeEffects();
    },
  ],
  [
    'and the cloud drops the change times',
    async () => {
      home.cloud.dropsUnknownFields = true;
      hisPhone.channel.isDead = true;
      await removeEffects();
    },
  ],
  [
    'longer ago than phones remember',
    async () => {
      home.closeApp(hisPhone);
      await removeEffects();
      for (const phone of [herPhone, await home.open('C')]) home.closeApp(phone);
      await passTime(70 * 24 * HOUR_MS);
      hisPhone = await home.open('A');
    },
  ],
])('lets him create an effect at once after she has removed all others %s', async (_, act) => {
  await act();
  void makeEffect(hisPhone).catch(() => {});
  await passTime(1000);
  expect(hisPhone.store.getState().effects.list.map(({ label }) => label)).toEqual(['A']);
});

it('keeps her change of an effect while he logs in and the cloud is slow', async () => {
  const relabel = (label: string) =>
    void herPhone.run(() => herPhone.changeEffects(([effect]) => ({ ...effect!, label })));
  relabel('Fire');
  await passTime(60_000);
  const answer = home.cloud.answer.bind(home.cloud);
  home.cloud.answer = async (phone, request) => {
    if (phone === 'A' && request.url.endsWith('/effects')) await sleep(5000);
    return answer(phone, request);
  };
  // His phone gets the home as it was before her change, and the effects as they are after it.
  home.cloud.setConditions('A', { readDelay: 6500 });
  dispatchOn(hisPhone, ...logoutActions());
  hisPhone.logIn();
  hisPhone.channel.isDead = true;
  await passTime(500);
  home.cloud.setConditions('A', { readDelay: 1600 });
  relabel('Water');
  await passTime(2000);
  for (const phone of [herPhone, await home.open('C')]) home.closeApp(phone);
  await passTime(60_000);
  expect(home.cloud.shared.effects[0]!.label).toBe('Water');
});

it('untilRead also resolves if it is called while the first good response after a failure is pending', async () => {
  await passTime(60_000);
  home.cloud.setConditions('A', { readDelay: 1000 });
  const restore = changeResponses('/settings', () => 'nonsense');
  hisPhone.run(() => hisPhone.homeSync.run().catch(() => {}));
  await passTime(1500);
  restore();
  await passTime(1000);
  let isResolved = false;
  void hisPhone.run(() => hisPhone.homeSync.untilRead().then(() => (isResolved = true)));
  await passTime(60_000);
  expect(isResolved).toBe(true);
});
