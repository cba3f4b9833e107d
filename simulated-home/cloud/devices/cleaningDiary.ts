/*
 * Turns the start and stop reports of a vacuum into entries of its cleaning history. The start
 * time waits in memory until the stop arrives; then the run is added to the matching device
 * records, and the data is saved.
 */
import type { Cloud } from '../cloud.ts';
import type { CleaningRun } from '../cloudData.ts';
import type { LinkedDevice } from '../deviceLinks.ts';
import { isOwnerOf } from './registeredDevices.ts';

const MINUTE = 60_000;
const SQUARE_METRES_PER_MINUTE = 0.9;

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Writes the history of the robot vacuums: one entry for each finished run. */
export class CleaningDiary {
  #cloud: Cloud;
  #started = new Map<string, number>();

  constructor(cloud: Cloud) {
    this.#cloud = cloud;
  }

  /** The vacuum has begun or ended cleaning. */
  note(line: LinkedDevice, isCleaning: boolean): void {
    const start = this.#started.get(line.deviceId);
    // A repeated start report keeps the first time, so the run isn't cut short.
    if (isCleaning) this.#started.set(line.deviceId, start ?? this.#cloud.now());
    else this.#started.delete(line.deviceId);
    if (isCleaning || start === undefined) return;

    const cleanedFor = Math.round((this.#cloud.now() - start) / MINUTE);
    // Runs that round to 0 minutes are dropped: 29 seconds leave no entry, 30 seconds count as 1
    // minute.
    if (cleanedFor > 0) this.#write(line, new Date(start), cleanedFor);
  }

  #write(line: LinkedDevice, start: Date, cleanedFor: number): void {
    const day = [start.getFullYear(), start.getMonth() + 1, start.getDate()].map(twoDigits).join('-');
    const run: CleaningRun = {
      time: `${twoDigits(start.getHours())}:${twoDigits(start.getMinutes())}`,
      cleanedFor,
      areaCleaned: Math.round(cleanedFor * SQUARE_METRES_PER_MINUTE * 10) / 10,
      mapId: String(start.getTime()),
    };
    this.#cloud.data.change(({ devices }) => {
      for (const device of devices) {
        if (device.deviceId !== line.deviceId || !isOwnerOf(device, line)) continue;
        // The current day is taken out and put back in front, with its latest run first.
        const { [day]: runs = [], ...earlier } = device.history;
        device.history = { [day]: [run, ...runs], ...earlier };
      }
    });
    // Nobody waits for the save, so a failure is caught here and logged.
    this.#cloud.data.saved().catch((error: Error) => this.#cloud.log(`Not saved: ${error.message}`));
  }
}
