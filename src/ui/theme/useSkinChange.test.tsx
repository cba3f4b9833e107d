import { expect, test, vi } from 'vitest';
import { renderInKit } from '../kitPage/renderInKit';
import { ThemeManagerContext } from './themeManager';
import { useSkinChange } from './useSkinChange';

const downloads = vi.hoisted(() => new Map<string, () => void>());
vi.mock('#/platform/documents', () => ({
  documents: { exists: async (path: string) => path === 'background2.jpg', uri: (path: string) => path },
}));
vi.mock('#/core/requests/appService', () => ({
  appService: {
    downloadBackgroundImage: (_url: string, id: string) =>
      new Promise<void>((resolve) => downloads.set(id, resolve)),
  },
}));

let changeSkin: ReturnType<typeof useSkinChange>;
function SkinChanger() {
  changeSkin = useSkinChange();
  return null;
}

test('the last requested skin wins, however long an earlier one takes to load', async () => {
  const onChangeTheme = vi.fn(async () => {});
  renderInKit(
    <ThemeManagerContext value={{ onChangeTheme }}>
      <SkinChanger />
    </ThemeManagerContext>,
  );
  await vi.waitFor(() => expect(changeSkin).toBeDefined());

  const sunny = changeSkin('6');
  await vi.waitFor(() => expect(downloads.has('6')).toBe(true));
  expect(await changeSkin('2')).toBe(true);
  downloads.get('6')?.();
  expect(await sunny).toBe(false);
  expect(onChangeTheme.mock.calls).toEqual([['2']]);
});
