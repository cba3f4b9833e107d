import { expect, test, vi } from 'vitest';
import { getImagePath } from '#/core/downloadedFiles';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { renderInKit } from '../kitPage/renderInKit';
import { ThemeManagerContext } from './themeManager';
import { useSkinChange } from './useSkinChange';

const { TOVRA_DARK, VANTERI } = ThemeVariants;

// Users know themes as skins. The phone already has the picture of the dark skin.
vi.mock('#/platform/documents', () => ({
  documents: {
    exists: async (path: string) => path === getImagePath(TOVRA_DARK),
    uri: (path: string) => path,
  },
}));

/** Finishes the download of a skin's picture. Contains an entry for each id whose download has begun. */
const finishDownload = vi.hoisted(() => new Map<string, () => void>());
vi.mock('#/core/requests/appService', () => ({
  appService: {
    downloadBackgroundImage: (_url: string, skinId: string) =>
      new Promise<void>((resolve) => finishDownload.set(skinId, resolve)),
  },
}));

/** Changes the skin, as the settings do. Resolves to whether the skin was applied. */
let changeSkin: ReturnType<typeof useSkinChange>;

test('the last requested skin wins if an earlier one takes longer to download', async () => {
  const onChangeTheme = vi.fn(async () => {});
  renderInKit(
    <ThemeManagerContext value={{ onChangeTheme }}>
      <SkinChanger />
    </ThemeManagerContext>,
  );
  await vi.waitFor(() => expect(changeSkin).toBeDefined());

  const isVanteriApplied = changeSkin(VANTERI);
  await vi.waitFor(() => expect(finishDownload.has(VANTERI)).toBe(true));
  expect(await changeSkin(TOVRA_DARK)).toBe(true);
  finishDownload.get(VANTERI)!();

  expect(await isVanteriApplied).toBe(false);
  expect(onChangeTheme.mock.calls).toEqual([[TOVRA_DARK]]);
});

function SkinChanger() {
  changeSkin = useSkinChange();
  return null;
}
