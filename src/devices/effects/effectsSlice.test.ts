import { beforeEach, describe, expect, it } from 'vitest';
import { createTestStore } from '#/core/store/testing/createTestStore';
import type { Effect } from './effect';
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

  it('hides effects and values that only other apps can use, but sends them back to the cloud', () => {
    const withoutColors = { ...other, colors: undefined } as object as Effect;
    const withSoundOfOtherApp = { ...mine, sound: 'rain' } as object as Effect;
    store.dispatch(effectActions.setEffects([withoutColors, withSoundOfOtherApp]));
    expect(shownInApp()).toEqual([mine]);
    expect(getAllEffects(store.getState())).toEqual([withoutColors, withSoundOfOtherApp]);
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

function findEffect(id: number | undefined) {
  return getEffectById(id)(store.getState());
}
