import { beforeEach, describe, expect, it } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import type { Effect } from './effect';
import { repairEffects } from './effectReader';
import {
  scenes as builtInEffects,
  effectActions,
  effectsSlice,
  getAllEffects,
  getEffectById,
  getEffects,
} from './effectsSlice';

const mine: Effect = { id: 299, label: 'Mine', colors: ['#ff0000'], commands: '' };
const other: Effect = { id: 298, label: 'Other', colors: ['#0000ff'], commands: '' };

const createStore = () => createTestStore([effectsSlice]);
let store: ReturnType<typeof createStore>;
beforeEach(() => {
  store = createStore();
});

const shownInApp = () => getEffects(store.getState());
/** The list that the app sends when it saves its effects. */
const sentToCloud = () => getAllEffects(store.getState());

describe('the list of effects', () => {
  it('contains the built-in effects and the user’s own effects', () => {
    store.dispatch(effectActions.addEffect(mine));
    expect(shownInApp()).toEqual([...builtInEffects, mine]);
  });

  it('changes only the given fields of an effect', () => {
    store.dispatch(effectActions.setEffects([mine, other]));
    store.dispatch(effectActions.updateEffect({ id: mine.id, label: 'Ours' }));
    expect(shownInApp()).toEqual([{ ...mine, label: 'Ours' }, other]);
  });

  it('ignores the change of an unknown effect', () => {
    store.dispatch(effectActions.setEffects([mine]));
    store.dispatch(effectActions.updateEffect({ id: 999, label: 'Unknown' }));
    expect(shownInApp()).toEqual([mine]);
  });

  it('finds an effect by its id until the effect is deleted', () => {
    store.dispatch(effectActions.setEffects([mine, other]));
    expect(findEffect(mine.id)).toEqual(mine);

    store.dispatch(effectActions.deleteEffect(mine.id));
    expect(findEffect(mine.id)).toBeUndefined();
    expect(shownInApp()).toEqual([other]);
  });

  it('finds nothing without an id', () => {
    expect(findEffect(0)).toBeUndefined();
    expect(findEffect(undefined)).toBeUndefined();
  });
});

it('a reset restores the built-in effects, and plays their sounds again', () => {
  store.dispatch(effectActions.setEffects([]));
  store.dispatch(effectActions.setAutoPlayState(false));

  store.dispatch(effectActions.resetEffects());

  expect(store.getState().effects).toEqual({ list: builtInEffects, soundAutoPlay: true });
});

// Other apps save effects in the same account. What they have added has to survive when this app saves the list. If one of
// these tests fails, the cause is probably in `effectReader.ts`.
describe('effects from the cloud', () => {
  it('are stored without empty values', () => {
    receive([{ ...mine, duration: 0, icon: null, sound: null }]);
    expect(sentToCloud()).toEqual([mine]);
  });

  it('aren’t stored if they are null', () => {
    receive([null, mine]);
    expect(sentToCloud()).toEqual([mine]);
  });

  it('keep a sound that only another app can play', () => {
    const withSoundOfOtherApp = { ...mine, sound: 'rain' }; // in this app, a sound is an object
    receive([withSoundOfOtherApp]);
    expect(shownInApp()).toEqual([mine]);
    expect(sentToCloud()).toEqual([withSoundOfOtherApp]);
  });

  it('keep fields that this app doesn’t have', () => {
    receive([{ ...mine, mood: 'calm' }]);
    expect(shownInApp()).toEqual([{ ...mine, mood: 'calm' }]);
    expect(sentToCloud()).toEqual([{ ...mine, mood: 'calm' }]);
  });

  it('have a number where another app has saved it as a text', () => {
    receive([{ ...mine, duration: '15' }]);
    expect(sentToCloud()).toEqual([{ ...mine, duration: 15 }]);
  });

  it('stay the same objects, so that components don’t render again', () => {
    receive([{ ...mine, sound: 'rain' }]);
    const found = findEffect(mine.id);
    expect(found).toEqual(mine);
    expect(findEffect(mine.id)).toBe(found);
  });

  it.each<[string, object]>([
    ['no colours', { colors: undefined }],
    ['an invalid colour', { colors: [null] }],
    ['an invalid label', { label: { en: 'Mine' } }],
    ['an invalid script', { commands: 5 }],
    ['an invalid id', { id: 'nine' }],
  ])('are hidden but still sent back if they have %s', (_, invalidField) => {
    const invalid = { ...mine, ...invalidField };
    receive([invalid, mine]);
    expect(shownInApp()).toEqual([mine]);
    expect(sentToCloud()).toEqual([invalid, mine]);
  });
});

function receive(effects: unknown[]) {
  store.dispatch(effectActions.setEffects(repairEffects(effects)));
}

function findEffect(id: number | undefined) {
  return getEffectById(id)(store.getState());
}
