import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { parseEnv } from 'node:util';
import { defineConfig, type Plugin } from 'vite';

export const fromRoot = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** Web variants first: several React Native packages ship one beside the native file. */
const extensions = ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.mjs', '.js', '.jsx', '.json'];

const dependencyTransforms = {
  resolve: { extensions },
  // React Native packages ship JSX in plain .js files.
  moduleTypes: { '.js': 'jsx' as const },
};

/**
 * The browser keeps what it has compiled of the app's code, and the next start need not compile it again. Chromium
 * reads that of a module only if the page has asked for it as a script before, and it keeps functions that run
 * later than the module itself only if the file begins with this comment.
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
      // Not in a larger window: there the app starts in the frame of a phone.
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
    // All of the app's packages at once: a test that brings in another one would have to start anew.
    entries: ['src/app/main.ts'],
    rolldownOptions: dependencyTransforms,
  },
  build: {
    target: 'es2023',
    chunkSizeWarningLimit: 4000,
    rolldownOptions: {
      moduleTypes: dependencyTransforms.moduleTypes,
      treeshake: {
        // They only draw. Without this, one icon on the first screen would bring all the others with it.
        moduleSideEffects: [{ test: /\/src\/(icons|animations)\//, sideEffects: false }],
      },
      onLog(level, log, handle) {
        // Packages mark their modules for a server that this app does not have.
        if (log.code !== 'MODULE_LEVEL_DIRECTIVE') handle(level, log);
      },
    },
  },
});

export default appConfig;
