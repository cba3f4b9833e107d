/*
 * Checks that overlapping skin changes end with the one requested last. A component hands the
 * hook's function to the test through a module variable, and a deferred download holds the first
 * change open while the second one finishes.
 */
import { expect, test, vi } from 'vitest';
import { getImagePath } from '#/core/downloadedFiles';
import { createDeferred } from '#/core/testing/createDeferred';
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

/**
 * Mock factories run before the rest of the module, so the function they use has to be hoisted
 * too.
 */
const downloadBackgroundImage = vi.hoisted(() => vi.fn());
vi.mock('#/core/requests/appService', () => ({ appService: { downloadBackgroundImage } }));

/** Changes the skin, as the settings do. Resolves to whether the skin was applied. */
let changeSkin: ReturnType<typeof useSkinChange>;

test('the last requested skin wins if an earlier one takes longer to download', async () => {
  const onChangeTheme = vi.fn(async () => {});
  renderInKit(
    <ThemeManagerContext value={{ onChangeTheme }}>
      <SkinChanger />
    </ThemeManagerContext>,
  );

  const download = createDeferred();
  downloadBackgroundImage.mockReturnValue(download.promise);
  const isVanteriApplied = changeSkin(VANTERI);
  const url = expect.any(String);
  // From here on, the first change is stuck in its download. The second one skips the download and
  // raises the request count, so the first finds a newer request when it resumes.
  await vi.waitFor(() => expect(downloadBackgroundImage).toHaveBeenCalledExactlyOnceWith(url, VANTERI));
  expect(await changeSkin(TOVRA_DARK)).toBe(true);
  download.resolve();

  expect(await isVanteriApplied).toBe(false);
  // Vanteri must not reach the theme manager at all, not even before the dark skin.
  expect(onChangeTheme.mock.calls).toEqual([[TOVRA_DARK]]);
});

function SkinChanger() {
  changeSkin = useSkinChange();
  return null;
}
