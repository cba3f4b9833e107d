import { describe, expect, it } from 'vitest';
import { markOf } from '#/core/recordParts';
import type { KeptName } from './homeLists';
import { joinRecords, type UnsafeChange } from './joinRecords';
import { leaveOneRoom } from './oneRoom';

const findFreeNumber = (_record: object, taken: readonly number[]) => Math.max(...taken) + 1;

/** A change of the record "a" or 1, whose fields held the given values before. */
function change(kind: UnsafeChange['kind'], before: Record<string, unknown> = {}): UnsafeChange {
  const marks = Object.entries(before).map(([field, value]) => [
    field,
    [markOf(field, value && { [field]: value })],
  ]);
  return { kind, parts: Object.fromEntries(marks), at: 1, isOut: true, isTold: true, savedAt: 1 };
}

const join = (
  name: KeptName,
  mine: object[],
  theirs: object[],
  own: UnsafeChange,
  known?: object[],
  id = 'a',
) => joinRecords(name, { mine, theirs, known, changes: { [id]: own }, findFreeNumber });

describe('of two versions of a room', () => {
  const room = { id: 'a', name: 'Old', icon: 'old', devices: [] };
  const mine = { ...room, name: 'Mine' };
  const renamed = change('changed', { name: 'Old' });
  it.each<[string, UnsafeChange, object[], object[], object[], object[] | undefined, 'open' | 'settled']>([
    ['the one that had not heard of a change gives way', renamed, [mine], [room], [mine], undefined, 'open'],
    [
      'each keeps what only it has changed',
      renamed,
      [mine],
      [{ ...room, icon: 'new' }],
      [{ ...mine, icon: 'new' }],
      undefined,
      'open',
    ],
    ['a removal beats a change', renamed, [mine], [], [], undefined, 'settled'],
    ['a removal beats a change made elsewhere', change('removed'), [], [mine], [], undefined, 'open'],
    ['a new one beats a list without it', change('new'), [mine], [], [mine], undefined, 'open'],
    ['one that was known and removed is gone', change('new'), [mine], [], [], [mine], 'settled'],
    ['one that was known and changed back stays so', renamed, [mine], [room], [room], [mine], 'settled'],
  ])('%s', (_, own, mine, theirs, joined, known, state) => {
    const { records, changes } = join('rooms', mine, theirs, own, known);
    expect(records).toEqual(joined);
    // What another list lacks has to be saved again.
    const isOpen = changes.a !== undefined && changes.a.savedAt === undefined;
    expect(isOpen).toBe(state === 'open');
  });

  it('the same name holds on both phones when both have given one', () => {
    const [one, other] = [
      { ...room, name: 'One' },
      { ...room, name: 'Other' },
    ];
    const here = join('rooms', [one], [other], renamed).records;
    expect(join('rooms', [other], [one], renamed).records).toEqual(here);
  });
});

it('devices that were put into a room, or taken out, on two phones all count', () => {
  const member = (localDeviceId: string) => ({ localDeviceId, productId: 'p' });
  const room = (...ids: string[]) => ({ id: 'a', name: 'Room', devices: ids.map(member) });
  const own: UnsafeChange = {
    ...change('changed'),
    parts: { 'devices/new': [''], 'devices/old': ['entry'] },
  };
  const { records } = join('rooms', [room('stays', 'new')], [room('stays', 'old', 'theirs')], own);
  expect(records).toEqual([room('stays', 'theirs', 'new')]);
});

it('a device that was moved to two rooms stays in the same one on every phone', () => {
  const devices = [{ localDeviceId: 'lamp', productId: 'p' }];
  const rooms = ['a', 'b'].map((id) => ({ id, name: id, icon: '', type: 'room' as const, devices }));
  const own = { b: { ...change('changed'), parts: { 'devices/lamp': [''] } } };
  for (const list of [rooms, rooms.toReversed()]) {
    const tidied = leaveOneRoom(list, own, () => false);
    expect(tidied.rooms.filter((room) => room.devices.length > 0).map(({ id }) => id)).toEqual(['a']);
    expect(tidied.changes.b?.parts).toEqual({});
  }
});

describe('two new timers with one number', () => {
  const timer = (name: string) => ({ id: 1, name, duration: 1000, tasks: [] });
  const [one, other] = [timer('One'), timer('Other')];
  const own = change('new');
  const joinAt = (mine: object, theirs: object, of = own) =>
    join('timers', [mine], [theirs], of, undefined, '1');

  it('both stay, and one phone alone moves its own', () => {
    const outcomes = [joinAt(one, other), joinAt(other, one)];
    expect(outcomes.flatMap(({ moves }) => moves)).toEqual([{ from: 1, to: 2 }]);
    const moved = outcomes.find(({ moves }) => moves.length > 0)!;
    expect(moved.records.map((record) => (record as typeof one).name).sort()).toEqual(['One', 'Other']);
  });

  it('the one that nobody has heard of moves', () => {
    for (const [mine, theirs] of [
      [one, other],
      [other, one],
    ] as const)
      expect(joinAt(mine, theirs, { ...own, isOut: false }).moves).toHaveLength(1);
  });

  it('are one when the other is only an older version', () => {
    const edited = { ...one, name: 'Edited' };
    const { records, moves } = joinAt(edited, one, change('new', { name: 'One' }));
    expect([records, moves]).toEqual([[edited], []]);
  });

  it('are one when somebody has edited what this phone had saved', () => {
    const edited = { ...one, duration: 2000 };
    expect(joinAt(one, edited)).toMatchObject({ records: [edited], moves: [] });
  });
});
