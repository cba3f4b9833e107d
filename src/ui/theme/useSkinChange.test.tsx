import { expect, test, vi } from 'vitest';
import { renderInKit } from '../kitPage/renderInKit';
import { ThemeManagerContext } from './themeManager';
import { useSkinChange } from './useSkinChange';

const DARK = '2';
const SUNNY = '6';

const finishDownload = vi.hoisted(() => new Map<string, () => void>());
vi.mock('#/platform/documents', () => ({
  // Only the picture of the dark skin is on the phone.
  documents: { exists: async (path: string) => path === 'background2.jpg', uri: (path: string) => path },
}));
vi.mock('#/core/requests/appService', () => ({
  appService: {
    downloadBackgroundImage: (_url: string, skinId: string) =>
      new Promise<void>((resolve) => finishDownload.set(skinId, resolve)),
  },
}));

test('the last requested skin wins, however long an earlier one takes to load', async () => {
  const onChangeTheme = vi.fn(async () => {});
  renderInKit(
    <ThemeManagerContext value={{ onChangeTheme }}>
      <SkinChanger />
    </ThemeManagerContext>,
  );
  await vi.waitFor(() => expect(changeSkin).toBeDefined());

  const isSunnyApplied = changeSkin(SUNNY);
  await vi.waitFor(() => expect(finishDownload.has(SUNNY)).toBe(true));
  expect(await changeSkin(DARK)).toBe(true);
  finishDownload.get(SUNNY)!();

  expect(await isSunnyApplied).toBe(false);
  expect(onChangeTheme.mock.calls).toEqual([[DARK]]);
});

let changeSkin: ReturnType<typeof useSkinChange>;
function SkinChanger() {
  changeSkin = useSkinChange();
  return null;
}
