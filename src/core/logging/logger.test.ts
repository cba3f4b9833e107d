import { beforeEach, expect, it, vi } from 'vitest';
import { Logger } from './logger';

const sendToDebugServer = vi.hoisted(() => vi.fn());
vi.mock('./debugSocket', async (original) => ({
  ...(await original<object>()),
  debugSocket: { send: sendToDebugServer },
}));
const print = vi.spyOn(console, 'log');
const printWarning = vi.spyOn(console, 'warn');

let logger: Logger;
beforeEach(() => {
  sendToDebugServer.mockReset();
  print.mockReset().mockReturnValue();
  printWarning.mockReset().mockReturnValue();
  logger = new Logger();
});

it('does nothing outside development', () => {
  logger.error('Tag', 'text');
  expect(print).not.toHaveBeenCalled();
  expect(sendToDebugServer).not.toHaveBeenCalled();
});

it('prints a line with its tag in colour, and sends it to the debug server', () => {
  logger.isDevMode = true;
  logger.error('Tag', 'text', 1);
  expect(print).toHaveBeenCalledExactlyOnceWith('\x1b[31mTag\x1b[0m:', 'text', 1);
  expect(sendToDebugServer).toHaveBeenCalledExactlyOnceWith('SUBSCRIBE_CONSOLE', {
    tag: 'Tag',
    args: [['text', 1]],
    platform: 'android',
  });
});

it('leaves out lines with a tag that logs too much', () => {
  logger.isDevMode = true;
  logger.warn('CloudConnectionManager', 'text');
  expect(printWarning).not.toHaveBeenCalled();
  expect(sendToDebugServer).not.toHaveBeenCalled();
});
