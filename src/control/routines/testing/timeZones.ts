/** Berlin's time zone, as lamps write it. */
export const BERLIN = 'CET-1CEST,M3.5.0,M10.5.0/3';

/** Time zones of phones that control a home in Berlin. */
export const PHONE_TIME_ZONES = [
  'Europe/Berlin',
  'Europe/Vienna', // the same time as in Berlin
  'America/New_York',
  'Europe/Athens',
];
