import { describe, expect, it } from 'vitest';
import { markOf } from '#/core/recordParts';
import type { Claim } from './claims';
import { type KeptName, keptLists } from './homeLists';
import { joinRecords } from './joinRecords';
import { leaveOneRoom } from './oneRoom';
import { addChange, markOfWhole, type UnsafeChange, WHOLE } from './ownChanges';

const findFreeNumber = (_record: object, taken: readonly number[]) => Math.max(...taken) + 1;

/** A change of the record "a" or 1 that was just saved, whose fields held the given values before. */
function change(
  kind: UnsafeChange['kind'],
  before: Record<string, unknown> = {},
  state: Partial<Claim> = { sentAt: now(), takenAt: now() },
): UnsafeChange {
  const marks = Object.entries(before).map(([field, value]) => [
    field,
    markOf(field, value && { [field]: value }),
  ]);
  const parts = { ...Object.fromEntries(marks), ...(kind === 'new' && { [WHOLE]: '' }) };
  const claims = Object.entries<string>(parts).map(([part, mark]) => [
    part,
    { marks: [mark], at: 1, ...state },
  ]);
  return { kind, parts: Object.fromEntries(claims) };
}

const now = () => Date.now();

const removed = (name: KeptName, record: object, state?: Partial<Claim>): UnsafeChange => {
  const { parts } = change('new', {}, state);
  return {
    kind: 'removed',
    parts: { [WHOLE]: { ...parts[WHOLE]!, marks: [markOfWhole(keptLists[name], record)] } },
  };
};

const join = (
  name: KeptName,
  mine: object[],
  theirs: object[],
  own: UnsafeChange,
  { askedAt = now(), id = 'a' }: { askedAt?: number; id?: string } = {},
) => joinRecords(name, { mine, theirs, askedAt, changes: { [id]: own }, findFreeNumber });

const isUnsaved = ({ changes }: ReturnType<typeof join>) =>
  Object.values(changes).some(({ parts }) =>
    Object.values(parts).some(({ takenAt }) => takenAt === undefined),
  );

describe('of two versions of a room', () => {
  const room = { id: 'a', name: 'Old', icon: 'old', devices: [] };
  const mine = { ...room, name: 'Mine' };
  const renamed = change('changed', { name: 'Old' });
  it.each<[string, UnsafeChange, object[], object[], object[], 'open' | 'settled']>([
    ['the one that had not heard of a change gives way', renamed, [mine], [room], [mine], 'open'],
    [
      'each keeps what only it has changed',
      renamed,
      [mine],
      [{ ...room, icon: 'new' }],
      [{ ...mine, icon: 'new' }],
      'open',
    ],
    ['a removal beats a change', renamed, [mine], [], [], 'settled'],
    ['a removal beats a change made elsewhere', removed('rooms', mine), [], [mine], [], 'open'],
    ['a new one beats a list without it', change('new'), [mine], [], [mine], 'open'],
  ])('%s', (_, own, mine, theirs, joined, state) => {
    const outcome = join('rooms', mine, theirs, own);
    expect(outcome.records).toEqual(joined);
    // What another list lacks has to be saved again.
    expect(isUnsaved(outcome)).toBe(state === 'open');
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

it('what another phone tells undoes nothing of this user, and shows all else', () => {
  const [room, mine] = [
    { id: 'a', name: 'Old', icon: 'old', devices: [] },
    { id: 'a', name: 'Mine', icon: 'old', devices: [] },
  ];
  const longAgo = { sentAt: 1, takenAt: 1 };
  const changes = { a: change('changed', { name: 'Old' }, longAgo) };
  const theirs = [
    { ...room, name: 'Later', icon: 'new' },
    { ...room, id: 'b' },
  ];
  const told = joinRecords('rooms', { mine: [mine], theirs, changes, findFreeNumber });
  expect(told.records).toEqual([
    { ...mine, icon: 'new' },
    { ...room, id: 'b' },
  ]);
  const read = joinRecords('rooms', { mine: [mine], theirs, changes, findFreeNumber, askedAt: now() });
  expect(read.records).toEqual(theirs);
});

it('devices that were put into a room, or taken out, on two phones all count', () => {
  const member = (localDeviceId: string) => ({ localDeviceId, productId: 'p' });
  const room = (...ids: string[]) => ({ id: 'a', name: 'Room', devices: ids.map(member) });
  const parts = { 'devices/new': { marks: [''], at: 1 }, 'devices/old': { marks: ['entry'], at: 1 } };
  const own: UnsafeChange = { kind: 'changed', parts };
  const { records } = join('rooms', [room('stays', 'new')], [room('stays', 'old', 'theirs')], own);
  expect(records).toEqual([room('stays', 'theirs', 'new')]);
});

it('a device that was moved to two rooms stays in the same one on every phone', () => {
  const devices = [{ localDeviceId: 'lamp', productId: 'p' }];
  const rooms = ['a', 'b'].map((id) => ({ id, name: id, icon: '', type: 'room' as const, devices }));
  const own = { b: { kind: 'changed' as const, parts: { 'devices/lamp': { marks: [''], at: 1 } } } };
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
    join('timers', [mine], [theirs], of, { id: '1' });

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
      expect(joinAt(mine, theirs, change('new', {}, {})).moves).toHaveLength(1);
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

describe('a phone that looks at the cloud', () => {
  const settling = 15_000;
  const sentAt = Date.now() - 1_000_000;
  const taken = { sentAt, takenAt: sentAt };
  const unanswered = { sentAt };
  const never = {};
  const before = { id: 201, name: 'Old', hour: 7, minute: 0, dayOfWeek: [1], tasks: [] };
  const mine = { ...before, name: 'Mine' };
  const edited = { ...before, hour: 9, minute: 5 };
  const theirs = { ...edited, name: 'Their own' };
  const renamed = (state: Partial<Claim>) => change('changed', { name: 'Old' }, state);
  const made = (state: Partial<Claim>) => change('new', {}, state);
  const gone = (state: Partial<Claim>) => removed('routines', before, state);

  it.each<
    [string, (state: Partial<Claim>) => UnsafeChange, Partial<Claim>, number, object[], object[], object[]]
  >([
    ['in time defends a name', renamed, taken, 0, [mine], [before], [mine]],
    ['late takes back a name', renamed, taken, 60, [mine], [before], [before]],
    ['late saves a name that the cloud has never taken', renamed, never, 60, [mine], [before], [mine]],
    [
      'late saves a name again that the cloud may have lacked',
      renamed,
      unanswered,
      60,
      [mine],
      [before],
      [mine],
    ],
    ['late takes a later name', renamed, unanswered, 60, [mine], [theirs], [theirs]],
    ['in time defends a new routine', made, taken, 0, [mine], [], [mine]],
    ['late loses a routine that was removed', made, taken, 60, [mine], [], []],
    ['late saves a routine that the cloud may have lacked', made, unanswered, 60, [mine], [], [mine]],
    ['late leaves another routine its number', made, taken, 60, [mine], [theirs], [theirs]],
    [
      'late moves a routine that the cloud may have lacked',
      made,
      unanswered,
      60,
      [mine],
      [theirs],
      [theirs, { ...mine, id: 202 }],
    ],
    ['in time defends a removal', gone, taken, 0, [], [edited], []],
    ['late takes a routine back', gone, taken, 60, [], [before], [before]],
    ['late removes again what the cloud may have kept', gone, unanswered, 60, [], [before], []],
    ['late leaves a new routine with the old number', gone, unanswered, 60, [], [theirs], [theirs]],
    ['late removes what was edited by somebody who has not heard of that', gone, never, 60, [], [edited], []],
    [
      'late leaves a record that has got the number of a removed one',
      gone,
      never,
      60,
      [],
      [theirs],
      [theirs],
    ],
  ])('%s', (_, own, state, late, here, there, joined) => {
    const askedAt = sentAt + settling + 1000 * late;
    expect(join('routines', here, there, own(state), { askedAt, id: '201' }).records).toEqual(joined);
  });

  it.each<[string, (state: Partial<Claim>) => UnsafeChange, object[], object[]]>([
    ['a new routine', made, [mine], []],
    ['a removal', gone, [], [before]],
  ])('late gives up %s that it was about to save again when it was put away', (_, own, here, there) => {
    const inTime = join('routines', here, there, own(taken), { askedAt: sentAt + 1000, id: '201' });
    expect([inTime.records, isUnsaved(inTime)]).toEqual([here, true]);
    const late = { askedAt: sentAt + 4 * settling, id: '201' };
    expect(join('routines', here, there, inTime.changes['201']!, late).records).toEqual(there);
  });
});

describe('a device that was removed and set up again', () => {
  const [old, anew] = ['old', 'new'].map((aesKey) => ({ localDeviceId: 'a', name: 'Lamp', aesKey }));
  const own = addChange(removed('devices', old!, {}), { kind: 'new', parts: { [WHOLE]: '' } }, { at: 2 });

  it.each([
    ['keeps its new key against a list with the old one', old!, anew!],
    ['keeps it also if somebody has renamed the old one', { ...old, name: 'Renamed' }, anew!],
    ['has the key of a still later set-up', { ...old, aesKey: 'later' }, { ...old, aesKey: 'later' }],
  ])('%s', (_, theirs, joined) => {
    expect(join('devices', [anew!], [theirs], own).records).toEqual([joined]);
  });

  it('keeps its new key although the phone was put away before it could see that a late list had the old one', () => {
    const sentAt = now() - 1_000_000;
    const { [WHOLE]: whole } = own.parts;
    const taken = { ...own, parts: { [WHOLE]: { ...whole!, sentAt, takenAt: sentAt } } };
    const outcome = join('devices', [anew!], [old!], taken, { askedAt: now() });
    expect([outcome.records, isUnsaved(outcome)]).toEqual([[anew], true]);
  });
});
