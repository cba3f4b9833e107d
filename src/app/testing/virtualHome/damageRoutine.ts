import type { Routine } from '#/devices/schedules/routinesSlice';
import { findNamed } from '../findNamed';
import { cloud } from './virtualUsers';

/** Makes a routine in the cloud unreadable. `repair` writes it there as it was before. */
export function damageRoutine(name: string): { repair(): void } {
  const getRoutines = () => cloud.shared.settings.routines as Routine[];
  const intact = findNamed(getRoutines(), name);
  const replaceWith = (replacement: object) =>
    cloud.write({
      routines: getRoutines().map((routine) => (routine.id === intact.id ? replacement : routine)),
    });
  replaceWith({ ...intact, tasks: 'unreadable' });
  return { repair: () => replaceWith(intact) };
}
