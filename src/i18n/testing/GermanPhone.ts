import { isDeepStrictEqual } from 'node:util';
import { vi } from 'vitest';
import { createDeferred } from '#/core/testing/createDeferred';
import { storedTexts } from '#/core/testing/fakeStorage';
import { untilIdle } from '#/core/testing/untilIdle';
import { localLanguageResources } from '../tables';

const OLD_TEXTS = { common: { yes: 'Ja!' } };
const NEW_TEXTS = { common: { yes: 'Jawohl' } };

const names = {
  'built-in texts': localLanguageResources.de,
  'built-in English texts': localLanguageResources.en,
  'old texts': OLD_TEXTS,
  'new texts': NEW_TEXTS,
};

const requestNames: Record<string, string> = {
  'index.json': 'version',
  'de/translations.json': 'texts',
};

function nameOf(texts: unknown): string {
  const found = Object.entries(names).find(([, known]) => isDeepStrictEqual(texts, known));
  if (!found) throw new Error(`These texts are unknown: ${JSON.stringify(texts)}`);
  return found[0];
}

/** What an earlier run of the app can have stored. */
const contents = {
  'old texts': JSON.stringify({ resource: OLD_TEXTS, language: 'de' }),
  'English texts': JSON.stringify({ resource: { common: { yes: 'Yes' } }, language: 'en' }),
  'damaged texts': '{"resource":',
  'a language without texts': '{"language":"de"}',
  nothing: '',
};
/** The version of the stored texts. The server has the current one, "v2". */
const versions = { current: '"v2"', old: '"v1"', missing: '', damaged: '"v2' };

/** A phone whose language is German, and the server from which the app downloads its texts. */
export class GermanPhone {
  /** All texts that the user has seen since the app was started, such as "built-in texts". */
  readonly shownTexts: string[] = [];
  /** What the app has requested from the server since it was started: "version" and "texts". */
  readonly requests: string[] = [];
  /** How many warnings the app has logged since it was started. */
  warnings = 0;
  /** The server's files by path. */
  readonly #files: Record<string, unknown> = {
    'index.json': { updatedAt: 'v2' },
    'de/translations.json': NEW_TEXTS,
  };
  #isServerDown = false;
  #answers = createDeferred();
  #getTexts!: (language: string) => Promise<unknown>;

  /** Fakes `Date`, so call `vi.useRealTimers()` after the test. */
  constructor() {
    vi.useFakeTimers({ toFake: ['Date'] });
    storedTexts.clear();
    this.#answers.resolve();
  }

  /** Stores what an earlier run of the app has left behind. */
  hasStored(content: keyof typeof contents, { version }: { version: keyof typeof versions }): void {
    storedTexts.set('@TRANSLATIONS', contents[content]);
    storedTexts.set('@TRANSLATION_UPDATED_AT', versions[version]);
  }

  /** Returns what the next run of the app will find. */
  getStored(): { texts: string; version: string } {
    const { resource, ...rest } = JSON.parse(storedTexts.get('@TRANSLATIONS')!);
    if (!isDeepStrictEqual(rest, { language: 'de' })) throw new Error(`Stored with ${JSON.stringify(rest)}`);
    const version = storedTexts.get('@TRANSLATION_UPDATED_AT');
    const [name = `unknown: ${version}`] =
      Object.entries(versions).find(([, text]) => text === version) ?? [];
    return { texts: nameOf(resource), version: name };
  }

  serverGoesDown(): void {
    this.#isServerDown = true;
  }

  serverIsBack(): void {
    this.#isServerDown = false;
  }

  /** Makes the server send something else in place of the new texts. */
  serverSends(response: unknown): void {
    this.#files['de/translations.json'] = response;
  }

  /** Delays all answers of the server until `serverAnswers` is called. */
  serverIsSlow(): void {
    this.#answers = createDeferred();
  }

  async serverAnswers(): Promise<void> {
    this.#answers.resolve();
    await untilIdle();
  }

  /** Starts the app, which loads its texts in these languages. Resolves when it has nothing more to do. */
  async startApp(...languages: string[]): Promise<void> {
    this.shownTexts.length = 0;
    this.requests.length = 0;
    this.warnings = 0;
    vi.resetModules();
    vi.doMock('#/platform/storage', () => import('#/core/testing/fakeStorage'));
    vi.doMock('#/platform/device', () => ({
      getPhoneFacts: async () => ({ bundleId: 'com.pelmora.tovra.beta' }),
      getPreferredLocales: () => ['de-DE'],
    }));
    vi.doMock('#/core/logging/log', () => ({ warnS: () => this.warnings++ }));
    const getTranslations = (_app: unknown, path: string) => this.#respond(path);
    vi.doMock('#/core/requests/appService', () => ({ appService: { getTranslations } }));
    const { translationManager } = await import('../translationManager');
    const { TranslationEvents, translationEventManager } = await import('../translationEventManager');
    this.#getTexts = (language) => translationManager.getTranslations(language, false);
    translationEventManager.register(TranslationEvents.UPDATE, () => void this.#show('de'));
    await this.loadTexts(...(languages.length > 0 ? languages : ['de']));
  }

  /** Makes the app load and show its texts in these languages, as some screens do. */
  async loadTexts(...languages: string[]): Promise<void> {
    await Promise.all(languages.map((language) => this.#show(language)));
    await untilIdle();
  }

  passMilliseconds(milliseconds: number): void {
    vi.setSystemTime(Date.now() + milliseconds);
  }

  async #show(language: string): Promise<void> {
    this.shownTexts.push(nameOf(await this.#getTexts(language)));
  }

  async #respond(path: string): Promise<unknown> {
    this.requests.push(requestNames[path] ?? path);
    await this.#answers.promise;
    if (this.#isServerDown) throw new Error('Network Error');
    return this.#files[path];
  }
}
