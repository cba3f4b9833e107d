import type { Browser, Page } from 'playwright-core';
import type { Phone } from '../../phone/startPhone.ts';
import type { benchPage } from './page.ts';

declare global {
  interface Window {
    benchPage: typeof benchPage;
  }
}

/** The environment of a measurement. */
export interface Bench {
  page: Page;
  phone: Phone;
  browser: Browser;
  /** The folder with the page's files, for measurements that start another phone to serve them. */
  appFolder: string;
  /** A temporary folder, which is deleted after the last measurement. */
  folder: string;
}

export interface Row {
  name: string;
  /** One value for each try, in milliseconds if there is no `unit`. */
  values: number[];
  unit?: 'ms' | 'frames' | 'kB' | '';
  /** The highest allowed median and 95th percentile. On slower machines, limits for times and frames are raised. */
  limits?: readonly [median: number, late: number];
}
