import { beforeEach, describe, expect, it } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import type { Effect } from './effect';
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
let store: ReturnType<typeof openStore>;

const mine: Effect = { id: 299, label: 'Mine', colors: ['#ff0000'], commands: '' };

beforeEach(() => {
  store = openStore();
});

describe('the list of effects', () => {
  it('contains the built-in scenes and the user’s own effects', () => {
    store.dispatch(effectActions.addEffect(mine));

    expect(getEffects(store.getState())).toEqual([...scenes, mine]);
  });

  it('merges an update into its effect, and ignores one for an unknown effect', () => {
    store.dispatch(effectActions.addEffect(mine));

    store.dispatch(effectActions.updateEffect({ id: mine.id, label: 'Ours' }));
    store.dispatch(effectActions.updateEffect({ id: 999, label: 'Unknown' }));

    expect(getEffects(store.getState())).toEqual([...scenes, { ...mine, label: 'Ours' }]);
  });

  it('finds an effect by its id until it is deleted', () => {
    store.dispatch(effectActions.addEffect(mine));
    expect(find(mine.id)).toEqual(mine);

    store.dispatch(effectActions.deleteEffect(mine.id));
    expect(find(mine.id)).toBeUndefined();
  });

  it('finds nothing without an id', () => {
    expect(find(0)).toBeUndefined();
    expect(find(undefined)).toBeUndefined();
  });

  it('contains only the built-in scenes after a reset, and sounds are on again', () => {
    store.dispatch(effectActions.setEffects([]));
    store.dispatch(effectActions.setAutoPlayState(false));

    store.dispatch(effectActions.resetEffects());

    expect(store.getState().effects).toEqual({ list: scenes, soundAutoPlay: true });
  });
});

describe('effects from the cloud', () => {
  it('lose values that mean nothing', () => {
    store.dispatch(
      effectActions.setEffects(repairEffects([{ ...mine, duration: 0, icon: null, sound: null }, null])),
    );

    expect(getAllEffects(store.getState())).toEqual([mine]);
  });

  it('keep values that only other apps can use, but the app doesn’t see them', () => {
    const fromOtherApp = { ...mine, duration: '15', sound: 'rain', mood: 'calm' };
    store.dispatch(effectActions.setEffects(repairEffects([fromOtherApp])));

    expect(getAllEffects(store.getState())).toEqual([{ ...fromOtherApp, duration: 15 }]);
    expect(getEffects(store.getState())).toEqual([{ ...mine, duration: 15, mood: 'calm' }]);
    // If this were a new object each time, components would render again.
    expect(find(mine.id)).toBe(find(mine.id));
  });

  it.each<[string, object]>([
    ['no colours', { colors: undefined }],
    ['an invalid colour', { colors: [null] }],
    ['an invalid label', { label: { en: 'Mine' } }],
    ['an invalid script', { commands: 5 }],
    ['an invalid id', { id: 'nine' }],
  ])('are hidden but kept for the cloud if they have %s', (_, invalidField) => {
    const invalid = { ...mine, ...invalidField };
    store.dispatch(effectActions.setEffects([invalid, mine]));

    expect(getEffects(store.getState())).toEqual([mine]);
    expect(getAllEffects(store.getState())).toEqual([invalid, mine]);
  });
});

function find(id: number | undefined) {
  return getEffectById(id)(store.getState());
}
