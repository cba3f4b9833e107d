declare const __BUILD_SETTINGS__: Record<string, string>;

/** Texts fixed when the app was built; the phone may point a page at another simulated home. */
const settings: Record<string, string> = { ...__BUILD_SETTINGS__, ...settingsOfPage() };

function settingsOfPage(): Record<string, string> {
  const page = globalThis.document?.querySelector<HTMLMetaElement>('meta[name="build-settings"]');
  return page ? JSON.parse(page.content) : {};
}

/** A setting's text; one that is missing or empty is absent. */
export const getBuildSetting = (key: string): string | undefined => settings[key] || undefined;
