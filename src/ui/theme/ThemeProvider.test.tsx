import { createRoot } from 'react-dom/client';
import { Text } from 'react-native';
import { Provider } from 'react-redux';
import { beforeEach, expect, test, vi } from 'vitest';
import { appActions, appSlice } from '#/core/appSlice';
import { appAsyncStorage } from '#/core/appStorage';
import { createTestStore } from '#/core/store/testing/createTestStore';
import { themes } from '#/core/themes/themes';
import { drawPage } from '#/platform/testing/drawPage';
import { createThemedStyles, useTheme } from './createThemedStyles';
import { ThemeProvider } from './ThemeProvider';
import { type ThemeManager, useThemeManager } from './themeManager';

let manager: ThemeManager;
let answerRead: (themeId: string | null) => void;
let drawnIds: Set<string>;
const makeStyles = vi.fn(({ text }: { text: string }) => ({ text: { color: text } }));
const sheet = createThemedStyles(makeStyles);

function Probe() {
  manager = useThemeManager();
  const [styles, colors, theme] = useTheme(sheet);
  drawnIds.add(theme.id);
  return (
    <Text style={styles.text}>
      {theme.id} {colors.text}
    </Text>
  );
}

function WithUnknownTheme() {
  useTheme(sheet, 'x');
  return null;
}

const openStore = () => createTestStore([appSlice]);

beforeEach(() => {
  drawnIds = new Set();
  const read = new Promise<string | null>((resolve) => {
    answerRead = resolve;
  });
  vi.spyOn(appAsyncStorage, 'getItem').mockReturnValue(read);
  vi.spyOn(appAsyncStorage, 'setItem').mockResolvedValue();
});

const start = (store = openStore()) =>
  drawPage(
    <Provider store={store}>
      <ThemeProvider>
        <Probe />
      </ThemeProvider>
    </Provider>,
  );
const textColor = (id: string) => themes.find((theme) => theme.id === id)!.colors.text;
const shown = (id: string) =>
  vi.waitFor(() => expect(document.body.textContent).toBe(`${id} ${textColor(id)}`));

test('renders nothing until it knows the theme that was chosen last', async () => {
  start();
  await vi.waitFor(() => expect(appAsyncStorage.getItem).toHaveBeenCalled());
  answerRead('7');
  await shown('7');
  expect(manager.isDark).toBe(true);
  expect([...drawnIds]).toEqual(['7']);
});

test('a slow read after a switch to dark mode doesn’t undo what the user has chosen', async () => {
  const scheme = Object.assign(new EventTarget(), { matches: false }) as MediaQueryList;
  const matchMedia = vi.spyOn(window, 'matchMedia').mockReturnValue(scheme);
  vi.mocked(appAsyncStorage.getItem).mockResolvedValueOnce(null);
  start();
  await shown('1');
  Object.assign(scheme, { matches: true }).dispatchEvent(new Event('change'));
  await vi.waitFor(() => expect(appAsyncStorage.getItem).toHaveBeenCalledTimes(2));
  await manager.onChangeTheme('3');
  expect(appAsyncStorage.setItem).toHaveBeenCalledWith('tovra-theme-mode', '3');
  answerRead('7');
  await new Promise((resolve) => setTimeout(resolve, 20));
  await shown('3');
  matchMedia.mockRestore();
});

test('the default themes work even if the cloud’s list lacks them', async () => {
  const store = openStore();
  const { config } = store.getState().app;
  store.dispatch(appActions.setConfig({ ...config, themes: themes.filter(({ id }) => id === '5') }));
  answerRead(null);
  start(store);
  await shown('1');
});

test('computes a style sheet only once for each theme', async () => {
  answerRead(null);
  start();
  await shown('1');
  makeStyles.mockClear();
  for (const id of ['4', '8', '4', '8']) {
    await manager.onChangeTheme(id);
    await shown(id);
  }
  expect(makeStyles).toHaveBeenCalledTimes(2);
});

test('throws an error that names an unknown theme', () => {
  openStore();
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  const caught = vi.fn();
  createRoot(document.createElement('div'), { onUncaughtError: caught }).render(<WithUnknownTheme />);
  return vi.waitFor(() => {
    expect(caught.mock.calls[0]?.[0]).toMatchObject({ message: 'Theme not defined: x' });
    error.mockRestore();
  });
});
