import { getRoutines, type Routine } from '#/devices/schedules/routinesSlice';
import type { TestDevice, TestHome } from '../../testing/openTestHome';
import { createWakeupRoutine, lampTask } from '../../testing/schedules';
import { createRoutine, editRoutine, removeRoutine, switchOffRoutine } from './userRoutines';

interface Situation {
  home: TestHome;
  lamps: TestDevice[];
  /** Returns random numbers from 0 to 1. */
  random: () => number;
}

/**
 * Lets the user change routines, and lamps fail or recover, with random pauses. Returns a description of all events, for
 * failed tests.
 */
export async function letRandomEventsHappen(count: number, situation: Situation): Promise<string> {
  const history: string[] = [];
  for (let step = 0; step < count; step++) history.push(await letAnythingHappen(situation));
  return history.join('\n');
}

async function letAnythingHappen({ home, lamps, random }: Situation): Promise<string> {
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  const [name, happen] = pick(events);
  const lamp = pick(lamps);
  happen({ home, lamps, random, lamp });
  // Lamps answer after 5 ms, so the next event may come before or after the answer, or after all retries.
  const pause = pick([0, 0, 3, 7, 50, 5000]);
  await home.pass(pause);
  return `${lamp.device.localDeviceId}: ${name}, and ${pause} ms pass`;
}

interface Happening extends Situation {
  /** The lamp to which the event happens, if it is about a single one. */
  lamp: TestDevice;
}

const events: [name: string, happen: (happening: Happening) => void][] = [
  ['a routine is created', createAnyRoutine],
  ['a routine is edited', editAnyRoutine],
  ['a routine is switched on or off', switchAnyRoutine],
  ['a routine is removed', removeAnyRoutine],
  ['the lamp goes out of reach', ({ home, lamp }) => home.connect(lamp, { status: 'offline' })],
  ['the lamp comes back', ({ home, lamp }) => home.connect(lamp)],
  ['the lamp begins to ignore commands', ({ lamp }) => lamp.ignore()],
  ['the lamp begins to refuse commands', ({ lamp }) => lamp.refuse('Busy')],
  ['the lamp begins to carry out commands without an answer', ({ lamp }) => lamp.loseAnswers()],
  ['the lamp works normally again', ({ lamp }) => lamp.recover()],
];

const idsOf = (lamps: TestDevice[]): string[] => lamps.map(({ device }) => device.localDeviceId);

function pickRoutine({ home, random }: Happening): Routine | undefined {
  const routines = getRoutines(home.store.getState());
  return routines[Math.floor(random() * routines.length)];
}

/** Creates a routine, but never more than three, so that many events are about the same routine. */
function createAnyRoutine({ home, lamps, random }: Happening): void {
  const routines = getRoutines(home.store.getState());
  const id = [201, 202, 203].find((free) => routines.every((routine) => routine.id !== free));
  if (id) createRoutine(createWakeupRoutine(idsOf(lamps), { id, hour: Math.floor(24 * random()) }));
}

function editAnyRoutine(happening: Happening): void {
  const { lamps, lamp, random } = happening;
  const routine = pickRoutine(happening);
  if (!routine) return;
  const devices = idsOf(random() < 0.5 ? lamps : [lamp]);
  editRoutine(routine, { hour: Math.floor(24 * random()), tasks: [lampTask(devices)] });
}

function switchAnyRoutine(happening: Happening): void {
  const routine = pickRoutine(happening);
  if (routine?.isEnabled) switchOffRoutine(routine);
  else if (routine) createRoutine({ ...routine, isEnabled: true }); // switching on sends it to the lamps like a new one
}

function removeAnyRoutine(happening: Happening): void {
  const routine = pickRoutine(happening);
  if (routine) removeRoutine(routine);
}
