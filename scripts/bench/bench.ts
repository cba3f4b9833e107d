import type { Page } from 'playwright-core';
import type { Phone } from '../../phone/startPhone.ts';
import type { benchPage } from './page.ts';

declare global {
  interface Window {
    benchPage: typeof benchPage;
  }
}

/** What every measurement has at hand: a page in a real browser that holds a phone. */
export interface Bench {
  page: Page;
  phone: Phone;
}

export interface Row {
  name: string;
  /** Milliseconds, one per try. */
  times: number[];
  /** Most that the median and the 95th percentile may take. */
  limits?: readonly [median: number, late: number];
}
