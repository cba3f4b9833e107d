import { vi } from 'vitest';
import { PhoneWithClock } from './PhoneWithClock';

const SECOND = 1000;
const MINUTE = 60 * SECOND;

/** A phone whose clock is set by its user. `timeInApp` returns the time that the app assumes. */
class PhoneOnFriday extends PhoneWithClock {
  #clockIsAhead = 0;
  #stored: object | undefined;

  #rightTime(): number {
    return Date.now() - this.#clockIsAhead;
  }

  /** Sets the phone's clock to a time such as "14:00". The date and the seconds stay right. */
  userSetsClock(time: string): void {
    const [hours = 0, minutes] = time.split(':').map(Number);
    this.#clockIsAhead = new Date(this.#rightTime()).setUTCHours(hours, minutes) - this.#rightTime();
    this.setClock({ ahead: this.#clockIsAhead });
  }

  /** Sends a request to the cloud, whose response contains the right time. */
  getTimeFromCloud(): void {
    this.request();
  }

  /** Sends a request that takes a minute. `meanwhile` is called before the response arrives. */
  getTimeSlowly({ meanwhile }: { meanwhile: () => void }): void {
    this.request({ duration: MINUTE, meanwhile });
  }

  closeApp(): void {
    this.#stored = this.close();
  }

  async openAppOffline(): Promise<void> {
    await this.open(this.#stored);
  }

  /** Returns the time that the app assumes, such as "Friday 12:00". If it is wrong, it has seconds as well. */
  timeInApp(): string {
    const isRight = Math.abs(this.cloudTimeError()) <= SECOND; // the cloud only sends whole seconds
    const time = new Date(isRight ? this.#rightTime() : this.cloudTime());
    const day = time.toLocaleDateString('en', { weekday: 'long', timeZone: 'UTC' });
    return `${day} ${time.toISOString().slice(11, isRight ? 16 : 23)}`;
  }
}

export type { PhoneOnFriday };

/** Opens the app on Friday at 12:00. The phone's clock is faked, so call `vi.useRealTimers()` after the test. */
export async function startPhoneOnFriday(): Promise<PhoneOnFriday> {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-01-01T12:00:00Z') });
  const phone = new PhoneOnFriday();
  await phone.open();
  return phone;
}
