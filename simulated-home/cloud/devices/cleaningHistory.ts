/*
 * Measures how long a vacuum cleans and stores each finished run by day. A start report is
 * remembered per device id, and the stop report that follows yields the duration, from which the
 * area is estimated. Start times live only in this object, so a run that is under way when it goes
 * away is not recorded.
 */
import type { Cloud } from '../cloud.ts';
import type { CleaningRun } from '../cloudData.ts';
import type { LinkedDevice } from '../deviceLinks.ts';
import { isCurrentRegistration } from './registeredDevices.ts';

const MINUTE = 60_000;
const SQUARE_METRES_PER_MINUTE = 0.9;

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Records one entry for each finished run of a robot vacuum. */
export class CleaningHistory {
  #cloud: Cloud;
  #startTimes = new Map<string, number>();

  constructor(cloud: Cloud) {
    this.#cloud = cloud;
  }

  onCleaningChange(linkedDevice: LinkedDevice, isCleaning: boolean): void {
    const start = this.#startTimes.get(linkedDevice.deviceId);
    if (isCleaning) this.#startTimes.set(linkedDevice.deviceId, start ?? this.#cloud.now());
    else this.#startTimes.delete(linkedDevice.deviceId);
    // A stop without a known start has no duration, so it is ignored.
    if (isCleaning || start === undefined) return;

    const cleanedFor = Math.round((this.#cloud.now() - start) / MINUTE);
    if (cleanedFor > 0) this.#addRun(linkedDevice, new Date(start), cleanedFor);
  }

  #addRun(linkedDevice: LinkedDevice, start: Date, cleanedFor: number): void {
    // Months count from 0 in JavaScript, hence the 1. The day is in local time, and belongs to the
    // start of the run even if it ends after midnight.
    const day = [start.getFullYear(), start.getMonth() + 1, start.getDate()].map(twoDigits).join('-');
    const run: CleaningRun = {
      time: `${twoDigits(start.getHours())}:${twoDigits(start.getMinutes())}`,
      cleanedFor,
      areaCleaned: Math.round(cleanedFor * SQUARE_METRES_PER_MINUTE * 10) / 10,
      mapId: String(start.getTime()),
    };
    this.#cloud.data.change(({ devices }) => {
      for (const device of devices) {
        // The device id alone isn't enough, as several accounts can have a record with the same
        // one.
        if (device.deviceId !== linkedDevice.deviceId || !isCurrentRegistration(device, linkedDevice))
          continue;
        // Day keys keep their insertion order, so the latest day comes first.
        const { [day]: runs = [], ...earlier } = device.history;
        device.history = { [day]: [run, ...runs], ...earlier };
      }
    });
    this.#cloud.data
      .saved()
      .catch((error: Error) => this.#cloud.log(`The cleaning history could not be saved: ${error.message}`));
  }
}
