import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { parseEnv } from 'node:util';
import { defineConfig, type Plugin } from 'vite';

export const fromRoot = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** Web variants come first, because several React Native packages contain both a web file and a native one. */
const extensions = ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.mjs', '.js', '.jsx', '.json'];

const dependencyTransforms = {
  resolve: { extensions },
  // React Native packages ship JSX in plain .js files.
  moduleTypes: { '.js': 'jsx' as const },
};

/**
 * Lets the browser cache the app's compiled code, so that the next start is faster. Chromium uses the cached code of a
 * module only if the page has preloaded the module as a script. Functions that are first called after the start are
 * cached only if the file begins with the comment that is added here.
 */
const keepCompiled: Plugin = {
  name: 'keep-compiled',
  apply: 'build',
  enforce: 'post',
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      const start = Object.values(bundle).find(({ name }) => name === 'start');
      const page = bundle['index.html'];
      if (start?.type !== 'chunk' || page?.type !== 'asset') return;
      start.code = `//# allFunctionsCalledOnLoad\n${start.code}`;
      // Preloads only in small windows. A large window doesn't run this code, but shows the app in a small iframe.
      const link = `<link rel="preload" as="script" crossorigin media="${PHONE_WINDOW}" href="/${start.fileName}" />`;
      page.source = String(page.source).replace('</title>', `$&\n    ${link}`);
    },
  },
};

const PHONE_WINDOW = '(max-width: 599px), (max-height: 599px)';

export const appConfig = defineConfig({
  plugins: [keepCompiled],
  define: {
    __DEV__: JSON.stringify(false),
    global: 'globalThis',
    __BUILD_SETTINGS__: JSON.stringify(parseEnv(readFileSync(fromRoot('./app.env'), 'utf8'))),
  },
  resolve: {
    extensions,
    alias: [
      { find: /^react-native$/, replacement: fromRoot('./src/platform/reactNative.ts') },
      { find: /^#\//, replacement: fromRoot('./src/') },
    ],
  },
  optimizeDeps: {
    // Prepares all packages of the app at once. Otherwise, a test that needs another package would have to start again.
    entries: ['src/app/main.ts'],
    rolldownOptions: dependencyTransforms,
  },
  build: {
    target: 'es2023',
    chunkSizeWarningLimit: 4000,
    rolldownOptions: {
      moduleTypes: dependencyTransforms.moduleTypes,
      treeshake: {
        // Icons and animations have no side effects. Without this, one icon on the first screen would load them all.
        moduleSideEffects: [{ test: /\/src\/(icons|animations)\//, sideEffects: false }],
      },
      onLog(level, log, handle) {
        // Drops warnings about directives for React's server components, which this app doesn't use.
        if (log.code !== 'MODULE_LEVEL_DIRECTIVE') handle(level, log);
      },
    },
  },
});

export default appConfig;
