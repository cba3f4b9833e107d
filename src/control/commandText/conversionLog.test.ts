/*
 * Checks that a conversion reaches the console only if its scope is selected. The selection is a
 * variable of the log's module, so it outlasts a test unless it is reset.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { LoggingScope, setLoggingScope } from './conversionLog';
import { convertRoutineToCommand } from './convertSchedule';

// The app converts routines and timers to scripts for its devices. Developers can make it log each conversion.

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  // Restoring the mocks doesn't reset the selected scopes.
  setLoggingScope([LoggingScope.ROUTINE]); // the default
});

function convertRoutineOfLamp(): void {
  const routine = { type: 'FIXED_TIME', dayOfWeek: [1], hour: 6, minute: 30 };
  const switchOn = { lampTask: { power: true, brightness: 0, sceneId: 0 } };
  convertRoutineToCommand(routine, switchOn, []);
}

// Converting logs under LIBRARY, which the default selection of ROUTINE filters out.
it('a conversion is not logged by default', () => {
  convertRoutineOfLamp();
  expect(console.log).not.toHaveBeenCalled();
});

it('a conversion is logged with the kind of its device if a developer has switched that on', () => {
  setLoggingScope([LoggingScope.LIBRARY]);
  convertRoutineOfLamp();
  // One matching call is enough, as each logged conversion prints several lines.
  expect(console.log).toHaveBeenCalledWith('LIBRARY_RESULT==>', 'convert lamp task to command called');
});
