import { afterEach, expect, it, vi } from 'vitest';
import { openAddress } from './links';

/** Called if an address is opened in another tab or program. */
const openOutside = vi.fn();
/** Called if an address is opened in place of the current page. */
const openInApp = vi.fn();

afterEach(() => {
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

/** Opens an address in the app, which is the page at http://phone. Both ways to open it are replaced. */
function open(address: string): Promise<void> {
  vi.stubGlobal('window', {
    open: (url: URL) => openOutside(String(url)),
    location: { origin: 'http://phone', assign: (url: URL) => openInApp(String(url)) },
  });
  return openAddress(address);
}

it.each(['https://shop.example/a?b=1', 'mailto:help@example.com'])(
  'the app opens %s in another program or tab',
  async (address) => {
    await open(address);

    expect(openOutside.mock.calls).toEqual([[address]]);
    expect(openInApp).not.toHaveBeenCalled();
  },
);

// Links that begin with "pmr:" belong to the app.
it.each([
  ['the app opens its own links itself', 'pmr://link/alexa?code=1', 'http://phone/link/alexa?code=1'],
  [
    'the app’s own links can’t lead to another host',
    'pmr:////evil.example/x',
    'http://phone//evil.example/x', // still on the host "phone"
  ],
])('%s', async (_, link, page) => {
  await open(link);

  expect(openInApp.mock.calls).toEqual([[page]]);
  expect(openOutside).not.toHaveBeenCalled();
});

it.each(['javascript:alert(1)', 'file:///etc/passwd', 'data:text/html,x', 'no address'])(
  'the app refuses to open %s',
  async (address) => {
    await expect(open(address)).rejects.toThrow();

    expect(openOutside).not.toHaveBeenCalled();
    expect(openInApp).not.toHaveBeenCalled();
  },
);
