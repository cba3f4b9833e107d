import { z } from 'zod';
import { appAsyncStorage } from '#/core/appStorage';
import { warnS } from '#/core/logging/log';
import { appService } from '#/core/requests/appService';
import { APP_BUNDLE_ID_MAPPING } from '#/core/requests/translationServers';
import { getPhoneFacts } from '#/platform/device';
import { localLanguageResources, readTable, type TranslationTable } from './tables';
import { TranslationEvents, translationEventManager } from './translationEventManager';

interface CachedTable {
  resource: TranslationTable;
  language: string;
}

/** The version of the server's tables. It is only compared for equality. */
const updatedAtSchema = z.union([z.string(), z.number()]);
const indexSchema = z.looseObject({ updatedAt: updatedAtSchema });

const TRANSLATIONS = '@TRANSLATIONS';
const UPDATED_AT = '@TRANSLATION_UPDATED_AT';

/** The shortest time between two checks for newer texts. */
const CHECK_INTERVAL_MS = 1000;

/**
 * Provides all tables for the translation engine. It returns the downloaded or built-in texts at once, and checks in
 * the background whether the translation server has newer ones.
 */
export class TranslationManager {
  cachedTranslations: CachedTable | undefined;
  #translationUpdateConfig: z.infer<typeof indexSchema> | undefined;
  #lastUpdateTime = 0;
  #isChecking = false;
  #isDebug = false;

  async getTranslations(language: string, debug: boolean): Promise<TranslationTable | undefined> {
    this.#isDebug = debug;
    try {
      this.cachedTranslations ??= await this.loadFromCache();
      this.#logger('CACHED_TRANSLATION_LANG', this.cachedTranslations?.language);
      const cached = this.cachedTranslations;
      const isCached = cached?.language === language;
      void this.requestTranslations(language, !isCached);
      if (isCached) return cached.resource;
    } catch (error) {
      warnS('Translation Manager getTranslations', error);
    }
    return Object.hasOwn(localLanguageResources, language)
      ? localLanguageResources[language as keyof typeof localLanguageResources]
      : undefined;
  }

  /**
   * Downloads the table of a language if the server has a newer one, or if `force` is set. Does nothing if the server
   * has already answered since the app's start, or if another check is running or began less than a second ago.
   */
  async requestTranslations(language: string, force: boolean): Promise<void> {
    if (this.#isChecking || !this.checkUpdateRequire()) return;
    this.#isChecking = true;
    this.#lastUpdateTime = Date.now();
    try {
      await this.#checkServer(language, force);
    } catch (error) {
      warnS('TranslationManager requestTranslations', error);
    } finally {
      this.#isChecking = false;
    }
  }

  checkUpdateRequire(): boolean {
    return Date.now() - this.#lastUpdateTime > CHECK_INTERVAL_MS;
  }

  async #checkServer(language: string, force: boolean): Promise<void> {
    if (this.#translationUpdateConfig) return; // one check per run is enough
    const { bundleId } = await getPhoneFacts();
    const variant = APP_BUNDLE_ID_MAPPING[bundleId];
    this.#logger('APP_INFO', bundleId, variant);

    const index = indexSchema.parse(await appService.getTranslations(variant, 'index.json'));
    this.#translationUpdateConfig = index;
    const known = await this.#readUpdatedAt();
    const isCurrent = known === index.updatedAt && !force;
    this.#logger('VERSION_COMPARE', known, index.updatedAt, isCurrent);
    if (isCurrent) return;

    this.#logger('UPDATE_REQUIRE', known, index.updatedAt);
    const resource = readTable(await appService.getTranslations(variant, `${language}/translations.json`));
    if (!resource) throw new Error(`The server sent no table for ${language}`);
    this.cachedTranslations = { resource, language };
    await this.#setToCache(TRANSLATIONS, this.cachedTranslations);
    await this.#setToCache(UPDATED_AT, index.updatedAt);
    translationEventManager.publish(TranslationEvents.UPDATE);
    this.#logger('UPDATE_COMPLETE');
  }

  /** Returns the table that was stored earlier. A damaged one counts as missing, so that the next check replaces it. */
  async loadFromCache(): Promise<CachedTable | undefined> {
    const stored = parseJson(await appAsyncStorage.getItem(TRANSLATIONS));
    const record = z.object({ resource: z.unknown(), language: z.string() }).safeParse(stored).data;
    const resource = readTable(record?.resource);
    return record && resource && { resource, language: record.language };
  }

  async #readUpdatedAt(): Promise<string | number | undefined> {
    return updatedAtSchema.safeParse(parseJson(await appAsyncStorage.getItem(UPDATED_AT))).data;
  }

  #setToCache(key: string, value: unknown): Promise<void> {
    return appAsyncStorage.setItem(key, JSON.stringify(value));
  }

  #logger(tag: string, ...values: unknown[]): void {
    if (this.#isDebug) console.log('===', tag, '==>', ...values);
  }
}

function parseJson(text: string | null): unknown {
  try {
    return text ? JSON.parse(text) : undefined;
  } catch {
    return undefined;
  }
}

export const translationManager = new TranslationManager();
