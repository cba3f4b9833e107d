import { afterEach, expect, it, vi } from 'vitest';
import { openAddress } from './links';

const openOutside = vi.fn();
const openHere = vi.fn();

afterEach(() => {
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

/** Opens an address from the page at http://phone. */
function open(address: string): Promise<void> {
  vi.stubGlobal('window', {
    open: (url: URL) => openOutside(String(url)),
    location: { origin: 'http://phone', assign: (url: URL) => openHere(String(url)) },
  });
  return openAddress(address);
}

it.each(['https://shop.example/a?b=1', 'mailto:help@example.com'])(
  'opens %s outside the app',
  async (address) => {
    await open(address);

    expect(openOutside.mock.calls).toEqual([[address]]);
    expect(openHere).not.toHaveBeenCalled();
  },
);

it.each([
  ['pmr://link/alexa?code=1', 'http://phone/link/alexa?code=1'],
  ['pmr:////evil.example/x', 'http://phone//evil.example/x'],
])('opens the app’s own link %s in the app', async (address, url) => {
  await open(address);

  expect(openHere.mock.calls).toEqual([[url]]);
  expect(openOutside).not.toHaveBeenCalled();
});

it.each(['javascript:alert(1)', 'file:///etc/passwd', 'data:text/html,x', 'no address'])(
  'refuses to open %s',
  async (address) => {
    await expect(open(address)).rejects.toThrow();

    expect(openOutside).not.toHaveBeenCalled();
    expect(openHere).not.toHaveBeenCalled();
  },
);
