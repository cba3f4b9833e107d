import type { Browser, Page } from 'playwright-core';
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
  browser: Browser;
  /** The page's files, for a phone with settings of its own. */
  appFolder: string;
  /** For whatever a measurement stores. */
  folder: string;
}

export interface Row {
  name: string;
  /** Milliseconds unless there is another unit, one per try. */
  times: number[];
  unit?: 'ms' | 'frames' | 'kB' | '';
  /** Most that the median and the 95th percentile may take; times and frames where `plainWork.ts` is at its usual pace. */
  limits?: readonly [median: number, late: number];
}
