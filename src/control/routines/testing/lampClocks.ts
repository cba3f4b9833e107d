// Lamps run routines by their own clocks. Those of the first generation show UTC. Newer ones follow `timezone`, a rule that
// the lamp got at its setup. A rule only has whole hours, and some are outdated.

/** The fields of a lamp of the first generation. Lamps in tests are newer by default. */
export const FIRST_GENERATION = { hardwareRevision: '1' };

export const BERLIN = { timeZoneName: 'Europe/Berlin', timezone: 'CET-1CEST,M3.5.0,M10.5.0/3' };
/** Egypt has had summer time since 2023, which this rule lacks. */
export const CAIRO = { timeZoneName: 'Africa/Cairo', timezone: 'EET-2' };
