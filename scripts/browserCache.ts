import {
  type PlaywrightBrowserProvider,
  type PlaywrightProviderOptions,
  playwright,
} from '@vitest/browser-playwright';
import { createManualModuleSource } from '@vitest/mocker/node';
import type { Plugin } from 'vite';
import type { BrowserModuleMocker, BrowserProviderOption, TestProject } from 'vitest/node';

/*
 * Lets the browser cache the app's modules between component tests, which halves their time.
 *
 * By default, Playwright turns the cache off for tests that mock modules, because it intercepts their requests. Here, an
 * import map points to the mock instead. An import map only applies to its own document, and each test file has one.
 * Chromium accepts import maps that are added later since version 133. In older ones, mocks would have no effect.
 */

type MockedModule = Parameters<BrowserModuleMocker['register']>[1];
type FactoryMock = Extract<MockedModule, { type: 'manual' }>;

const PLUGIN = 'browser-cache';
const MOCKS_PATH = '/@mocks/';

interface BrowserCache {
  /** Whether the browser may keep modules. Not in watch mode, because they change there. */
  isOn: boolean;
  /** Mocks with a factory, by their path below `MOCKS_PATH`. */
  mocks: Map<string, FactoryMock>;
}

/** Serves modules with a header that allows caching, and the mocks that `playwrightWithCache` has registered. */
export function browserCache(): Plugin<BrowserCache> {
  const cache: BrowserCache = { isOn: false, mocks: new Map() };
  return {
    name: PLUGIN,
    api: cache,
    configureServer({ middlewares }) {
      middlewares.use((_request, response, next) => {
        const setHeader = response.setHeader.bind(response);
        response.setHeader = (name, value) =>
          setHeader(
            name,
            cache.isOn && name === 'Cache-Control' && value === 'no-cache' ? 'max-age=86400' : value,
          );
        next();
      });
      middlewares.use(MOCKS_PATH, async (request, response) => {
        response.setHeader('Content-Type', 'text/javascript');
        try {
          const mock = cache.mocks.get(request.url!.slice(1))!;
          response.end(createManualModuleSource(mock.url, Object.keys(await mock.resolve())));
        } catch (error) {
          // The test that imports the mock fails with this error. Vite would show its own in all running tests.
          response.end(`throw new Error(${JSON.stringify(String(error))})`);
        }
      });
    },
  };
}

/** Vitest's Playwright provider, with mocks that work without intercepting requests. Needs the plugin `browserCache`. */
export function playwrightWithCache(
  options: PlaywrightProviderOptions,
): BrowserProviderOption<PlaywrightProviderOptions> {
  const provider = playwright(options);
  return {
    ...provider,
    providerFactory(project) {
      const browser = provider.providerFactory(project) as PlaywrightBrowserProvider;
      if (!project.vitest.config.watch) browser.mocker = createMocker(project, browser);
      return browser;
    },
  };
}

function createMocker(project: TestProject, browser: PlaywrightBrowserProvider): BrowserModuleMocker {
  const { vite } = project.browser!;
  const cache: BrowserCache = vite.config.plugins.find(({ name }) => name === PLUGIN)!.api;
  cache.isOn = true;
  let mockCount = 0;

  /** Returns the address from which the browser loads the mock. */
  function serve(mock: MockedModule): string {
    if (mock.type === 'redirect') return mock.redirect;
    if (mock.type !== 'manual') return `${mock.url}?mock=${mock.type}`;
    const path = String(mockCount++);
    cache.mocks.set(path, mock);
    return MOCKS_PATH + path;
  }

  return {
    async register(sessionId, mock) {
      const address = serve(mock);
      // The app imports packages with a version, such as "?v=0a1b2c3d", which `mock.url` lacks.
      const version = mock.id.match(/\?v=\w+$/)?.[0] ?? '';
      const imports = { [mock.url + version]: address };
      const frame = await browser.getCommandsContext(sessionId).frame();
      await frame.evaluate((map) => {
        const script = document.createElement('script');
        script.type = 'importmap';
        script.textContent = map;
        document.head.append(script);
      }, JSON.stringify({ imports }));
    },
    delete: () =>
      Promise.reject(new Error('vi.unmock and vi.doUnmock are not supported in component tests.')),
    clear: async () => {},
  };
}
