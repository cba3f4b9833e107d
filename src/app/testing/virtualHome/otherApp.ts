import { findNamed } from '../findNamed';
import { createRoutine } from '../newRecords';
import { cloud } from './virtualUsers';

const settings = () => cloud.shared.settings;

const without = <T extends { name?: string }>(records: readonly T[], name: string): T[] => {
  const removed = findNamed(records, name);
  return records.filter((record) => record !== removed);
};

/**
 * Another maker's app, which changes the home of `startSharedHome`. It overwrites whole lists in the cloud. Unlike our
 * app, it doesn't save when it has changed something.
 */
export const otherApp = {
  renameRoom(name: string, newName: string): void {
    const renamed = findNamed(settings().rooms, name);
    cloud.write({
      rooms: settings().rooms.map((room) => (room === renamed ? { ...room, name: newName } : room)),
    });
  },
  removeRoom: (name: string): void => cloud.write({ rooms: without(settings().rooms, name) }),
  removeLamp: (name: string): void => cloud.write({ devices: without(settings().devices, name) }),
  removeAllAutomations: (): void => cloud.write({ automations: [] }),
  addRoutine(name: string, { id }: { id: number }): void {
    cloud.write({ routines: [...settings().routines, createRoutine({ id, name, lamp: 'Lamp 1' })] });
  },
  /** Deletes the times at which our app has changed something. The cloud keeps them in the app's settings. */
  deleteTimesOfChanges: (): void => cloud.write({ configuration: {} }),
};
