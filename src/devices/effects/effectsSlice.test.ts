import { expect, test } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import type { Effect } from './effect';
import { convertAirPuvraScenarioCommand, convertEffectCommand } from './effectCommands';
import { repairEffects } from './effectReader';
import {
  effectActions,
  effectsSlice,
  getAllEffects,
  getEffectById,
  getEffects,
  scenes,
} from './effectsSlice';

const openStore = () => createTestStore([effectsSlice]);
const byId = (id: number) => scenes.find((scene) => scene.id === id)!;
const getCycleLength = (id: number) =>
  convertEffectCommand(byId(id)).reduce((sum, { duration }) => sum + duration, 0);

test('the built-in scenes contain what devices expect', () => {
  expect(new Set(scenes.map(({ id }) => id)).size).toBe(scenes.length);
  expect(byId(103).commands).toBe('5ch 9830 3276 0 1310 0 65535 500;p 1000;');
  expect(byId(122).commands).toMatch(/^5ch 65535 27242 53456 0 0 35535 2400;p 1180;5ch 30326 33924 65535 /);
  expect(byId(201)).toMatchObject({ commands: 'rm 7 7;p 420000;rm 3 3;p 180000;', duration: 10 });
  expect(byId(108).sound?.title.en).toBe('Fire Crackling');
  // Every light scene consists of complete steps, and fits into a device's memory.
  for (const { commands, air_purifier } of scenes) {
    if (!air_purifier) expect(commands).toMatch(/^(5ch( \d+){7};p \d+;)+$/);
    expect(commands.length).toBeLessThanOrEqual(600);
  }
  expect(byId(132).commands).toHaveLength(600);
  // These scenes last a day. If they were shorter, a lamp that has dimmed for the night would light up again.
  expect([136, 137, 138].map(getCycleLength)).toEqual([86_400_000, 86_400_000, 86_400_000]);
  expect([139, 140, 141].map(getCycleLength)).toEqual([3_600_000, 7_800_000, 1_800_000]);
  expect(convertAirPuvraScenarioCommand(byId(203))).toMatchObject([
    { runningMode: 7, duration: 10 },
    { runningMode: 3, duration: 50 },
  ]);
});

test('changes effects by id, and restores the built-in scenes on a reset', () => {
  const store = openStore();
  const find = (id?: number) => getEffectById(id)(store.getState());
  const own = { id: 299, label: 'Mine', colors: ['#ff0000'], commands: '', cwww: true };
  store.dispatch(effectActions.addEffect(own));
  store.dispatch(effectActions.updateEffect({ id: 299, label: 'Ours' }));
  store.dispatch(effectActions.updateEffect({ id: 999, label: 'Nobody' }));
  expect(find(299)).toEqual({ ...own, label: 'Ours' });
  expect(getEffects(store.getState())).toHaveLength(scenes.length + 1);
  store.dispatch(effectActions.deleteEffect(100));
  expect([find(100), find(0), find()]).toEqual([undefined, undefined, undefined]);
  store.dispatch(effectActions.setEffects([]));
  store.dispatch(effectActions.setAutoPlayState(false));
  store.dispatch(effectActions.resetEffects());
  expect(store.getState().effects).toEqual({ list: scenes, soundAutoPlay: true });
});

test('repairs effects from the cloud, and keeps values that only other apps can use', () => {
  const store = openStore();
  const plain = { id: 143, label: 'Mine', colors: ['#ff0000'], commands: '' };
  const fromTable = { ...plain, duration: 0, icon: null, sound: null };
  const odd = { ...plain, id: 144, duration: '15', sound: 'rain', mood: 'calm' };
  store.dispatch(effectActions.setEffects(repairEffects([fromTable, null, odd])));
  expect(getAllEffects(store.getState())).toEqual([plain, { ...odd, duration: 15 }]);
  const { sound: _, ...usable } = odd;
  expect(getEffects(store.getState())).toEqual([plain, { ...usable, duration: 15 }]);
  expect(getEffectById(144)(store.getState())).toBe(getEffectById(144)(store.getState()));
});

test('hides only the effects that are invalid, and keeps them for the cloud', () => {
  const store = openStore();
  const good = { id: 143, label: 'Mine', colors: ['#ff0000'], commands: '', sound: undefined };
  const odd = [
    { colors: undefined },
    { colors: [null] },
    { label: { en: 'Mine' } },
    { commands: 5 },
    { id: 'nine' },
  ];
  const list = [good, ...odd.map((field) => ({ ...good, ...field }))] as Effect[];
  store.dispatch(effectActions.setEffects(list));
  expect(getEffects(store.getState())).toEqual([good]);
  expect(getAllEffects(store.getState())).toEqual(list);
});
