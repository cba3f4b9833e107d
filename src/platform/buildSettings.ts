declare const __BUILD_SETTINGS__: Record<string, string>;

/** Settings from build time. The phone can override them, for instance to use another simulated home. */
const settings: Record<string, string> = { ...__BUILD_SETTINGS__, ...settingsOfPage() };

function settingsOfPage(): Record<string, string> {
  const page = globalThis.document?.querySelector<HTMLMetaElement>('meta[name="build-settings"]');
  return page ? JSON.parse(page.content) : {};
}

/** Returns a setting, or undefined if it is missing or empty. */
export const getBuildSetting = (key: string): string | undefined => settings[key] || undefined;
