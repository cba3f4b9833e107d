import { expect, test, vi } from 'vitest';
import { renderInKit } from '../kitPage/renderInKit';
import { ThemeManagerContext } from './themeManager';
import { useSkinChange } from './useSkinChange';

// The ids of two skins. Only the picture of the dark one is already on the phone.
const DARK = '2';
const SUNNY = '6';
vi.mock('#/platform/documents', () => ({
  documents: { exists: async (path: string) => path === 'background2.jpg', uri: (path: string) => path },
}));

const finishDownload = vi.hoisted(() => new Map<string, () => void>());
vi.mock('#/core/requests/appService', () => ({
  appService: {
    downloadBackgroundImage: (_url: string, skinId: string) =>
      new Promise<void>((resolve) => finishDownload.set(skinId, resolve)),
  },
}));

/** Changes the skin as the settings do. */
let changeSkin: ReturnType<typeof useSkinChange>;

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

function SkinChanger() {
  changeSkin = useSkinChange();
  return null;
}
