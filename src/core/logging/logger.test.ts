import { afterAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { debugSocket } from './debugSocket';
import { Logger } from './logger';

/*
 * The logger prints lines for developers. Each begins with a tag, which says what part of the app it comes from.
 */

const sendToDebugServer = vi.spyOn(debugSocket, 'send');
const print = vi.spyOn(console, 'log');
const printWarning = vi.spyOn(console, 'warn');

let logger: Logger;
beforeEach(() => {
  sendToDebugServer.mockReset().mockReturnValue();
  print.mockReset().mockReturnValue();
  printWarning.mockReset().mockReturnValue();
  logger = new Logger();
});
afterAll(() => void vi.restoreAllMocks()); // other test files use the same console

it('nothing is logged outside development', () => {
  logger.error('Firmware', 'no image');
  expect(print).not.toHaveBeenCalled();
  expect(sendToDebugServer).not.toHaveBeenCalled();
});

describe('during development', () => {
  beforeEach(() => {
    logger.isDevMode = true;
  });

  it('an error is printed with its tag in red', () => {
    logger.error('Firmware', 'no image', 404);
    const [red, normal] = ['\x1b[31m', '\x1b[0m'];
    // Not with console.error, which would open the developer overlay on a handset.
    expect(print).toHaveBeenCalledExactlyOnceWith(`${red}Firmware${normal}:`, 'no image', 404);
  });

  it('each line is sent to the debug server', () => {
    logger.error('Firmware', 'no image', 404);
    expect(sendToDebugServer).toHaveBeenCalledExactlyOnceWith('SUBSCRIBE_CONSOLE', {
      tag: 'Firmware',
      args: [['no image', 404]],
      platform: 'android',
    });
  });

  it('lines from a part that logs too much are left out', () => {
    const noisyPart = 'CloudConnectionManager'; // one of several on a list in the logger
    logger.warn('Firmware', 'outdated');
    logger.warn(noisyPart, 'connected');
    expect(printWarning).toHaveBeenCalledOnce(); // for "outdated"
    expect(sendToDebugServer).toHaveBeenCalledOnce();
  });
});
