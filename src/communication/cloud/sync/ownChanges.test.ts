import { describe, expect, it } from 'vitest';
import type { OwnChange } from './ownChanges';
import { withOwnChanges } from './ownChanges';
import { settingsSyncActions, settingsSyncSlice } from './settingsSyncSlice';

describe('a list from the cloud', () => {
  const theirs = [{ localDeviceId: 'a', name: 'theirs', fade: 'theirs' }];
  const mine = [{ localDeviceId: 'a', name: 'mine', fade: 'mine' }];
  it.each([
    ['wins without a change of ours', undefined, theirs, mine, theirs],
    [
      'keeps the field that we changed',
      { kind: 'changed', fields: ['name'] },
      theirs,
      mine,
      [{ localDeviceId: 'a', name: 'mine', fade: 'theirs' }],
    ],
    ['lacks what we removed', { kind: 'removed' }, theirs, [], []],
    ['gains what we added', { kind: 'new' }, [], mine, mine],
    ['does not get back what others removed', { kind: 'changed', fields: ['name'] }, [], mine, []],
    ['keeps what is gone here for another reason', { kind: 'changed' }, theirs, [], theirs],
  ] as [string, OwnChange | undefined, object[], object[], object[]][])(
    '%s',
    (_, change, theirs, mine, merged) => {
      expect(withOwnChanges('devices', theirs, mine, change && { a: change })).toEqual(merged);
    },
  );
});

it('still counts a change as unsent that was made during the upload', () => {
  const { noteOwnChanges, confirmSent } = settingsSyncActions;
  const reduce = settingsSyncSlice.reducer;
  let state = reduce(
    undefined,
    noteOwnChanges({ rooms: { a: { kind: 'new' }, b: { kind: 'changed', fields: ['name'] } } }),
  );
  const { count } = state;
  state = reduce(state, noteOwnChanges({ rooms: { a: { kind: 'changed', fields: ['name'] } } }));
  state = reduce(state, confirmSent({ count, names: ['rooms'] }));
  expect(state.unsent).toEqual({ rooms: { a: { kind: 'new', at: 2 } } });
  state = reduce(state, confirmSent({ count: state.count, names: ['rooms'] }));
  expect(state.unsent).toEqual({});
});
