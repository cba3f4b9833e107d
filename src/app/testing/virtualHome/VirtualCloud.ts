import type { Socket } from 'socket.io';
import { sleep } from '#/core/time';
import type { HttpAnswer, HttpRequest } from '#/platform/http';
import { hashToken } from '../../../../simulated-home/cloud/accounts/passwords';
import type { Cloud } from '../../../../simulated-home/cloud/cloud';
import type { Account, CloudData, SettingsDocument } from '../../../../simulated-home/cloud/cloudData';
import { cloudRoutes } from '../../../../simulated-home/cloud/cloudRoutes';
import { socketEvents } from '../../../../simulated-home/cloud/socketEvents';
import type { Answer } from '../../../../simulated-home/server/answer';
import { findRoute, HttpError } from '../../../../simulated-home/server/httpRouter';
import { reword, type Wording } from '../../../../simulated-home/server/wording';

export const TOKEN = 'token';
export const CUSTOMER = 'customer';

/** How the cloud, and the way to it, treat one phone at the moment; in milliseconds. */
export interface Mood {
  /** Until a save has arrived. */
  saving?: number;
  /** Until the answer to a question is back. */
  reading?: number;
  /** Answers tell how things were so long ago. */
  behind?: number;
  /** Saves are refused with this status. */
  refusal?: number;
  /** Saves arrive, and the phone never hears of it. */
  losesAnswers?: boolean;
  /** How it writes its answers. */
  wording?: Wording;
}

/** The phone's end of the live channel. */
export interface Hearer {
  hear(event: string, payload: unknown): void;
}

/** What an account has, as far as it is shared by its phones. */
export type Shared = Pick<Account, 'settings' | 'effects'>;

const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value));

/** The simulated home's cloud without its servers and its disk: phones call it in virtual time. */
export class VirtualCloud {
  readonly #moods = new Map<string, Mood>();
  readonly #cuts = new Map<string, number>();
  readonly hearers = new Map<string, Hearer>();
  /** How many milliseconds later those who hear an event hear it once more; 0 if they don't. */
  again = (): number => 0;
  /** How many milliseconds a request needs until it has arrived, beside what its phone's mood says. */
  way = (): number => 0;
  /** It forgets whatever it doesn't know of the app's settings. */
  isStrict = false;
  /** It takes no settings that name such a thing. */
  refusesUnknown = false;
  /** It may write what it has taken in a form of its own. */
  rewrite = (_shared: Shared): void => {};
  /** All that it was asked. */
  requests = 0;

  #value: Pick<CloudData, 'accounts' | 'tokens'>;
  /** As much of the simulated cloud as its routes and events for the home ask for. */
  #cloud: Cloud;
  /** The latest last. */
  #history: { at: number; accounts: Account[] }[] = [];

  constructor(shared: Shared) {
    const account = { ...copy(shared), id: 'account', smoId: CUSTOMER } as Account;
    this.#value = { accounts: [account], tokens: { [hashToken(TOKEN)]: { accountId: account.id } } };
    const data = {
      value: this.#value,
      change: (edit: (value: CloudData) => void) => this.#change(edit),
      before: (milliseconds: number) => this.#before(milliseconds),
    };
    this.#cloud = { data } as unknown as Cloud;
    this.#remember();
  }

  get shared(): Shared {
    return this.#value.accounts[0]!;
  }

  /** How it treats that phone from now on; nothing makes it kind again. */
  setMood(who: string, mood: Mood | undefined): void {
    if (mood) this.#moods.set(who, { ...this.#moods.get(who), ...mood });
    else this.#moods.delete(who);
  }

  isRefusing(who: string): boolean {
    return this.#moods.get(who)?.refusal !== undefined;
  }

  /** As another client of the account would, that knows nothing of how phones keep their lists in step. */
  write(settings: Partial<SettingsDocument>): void {
    this.#change(({ accounts: [account] }) => {
      account!.settings = { ...account!.settings, ...copy(settings) };
    });
  }

  /** Nothing more of what a phone has on its way arrives. */
  cut(who: string): void {
    this.#cuts.set(who, (this.#cuts.get(who) ?? 0) + 1);
  }

  /** Whoever waits too long gives up, and the save may arrive all the same. */
  answer(who: string, request: HttpRequest): Promise<HttpAnswer> {
    this.requests++;
    const { timeout = 0 } = request;
    const late = sleep(timeout).then(() => Promise.reject(new Error(`timeout of ${timeout} ms exceeded`)));
    return Promise.race([this.#answer(who, request), late]);
  }

  async #answer(who: string, request: HttpRequest): Promise<HttpAnswer> {
    const { saving = 50, reading = 50, behind, refusal, losesAnswers, wording } = this.#moods.get(who) ?? {};
    const cuts = this.#cuts.get(who);
    await sleep(this.way());
    if (request.method === 'GET') {
      const answer = await this.#handle(request, behind);
      await sleep(reading);
      return toHttp(reword(answer, wording ?? {}));
    }
    await sleep(saving);
    if (this.#cuts.get(who) !== cuts) return new Promise(() => {});
    if (refusal) return toHttp({ status: refusal });
    if (this.refusesUnknown && namesUnknown(request)) return toHttp({ status: 400 });
    const answer = await this.#handle(request);
    if (losesAnswers) throw new Error('Network Error');
    return toHttp(answer);
  }

  async #handle({ method, url, headers = {}, body }: HttpRequest, behind?: number): Promise<Answer> {
    const { pathname: path, searchParams: query } = new URL(url);
    const { route, params } = findRoute(cloudRoutes, method, path)!;
    const given = { method, path, params, query, headers: { authorization: headers.Authorization }, behind };
    try {
      return await route.handle({ ...given, body: body && JSON.parse(String(body)) }, this.#cloud);
    } catch (error) {
      if (error instanceof HttpError) return error;
      throw error;
    }
  }

  /** What a phone says on its live channel. */
  hear(who: string, event: string, payload: unknown): void {
    const tell = (name: string, news: unknown) => {
      const text = JSON.stringify(news);
      for (const [other, hearer] of this.hearers)
        if (other !== who) setTimeout(() => hearer.hear(name, JSON.parse(text)), 30);
    };
    const socket = { rooms: new Set([CUSTOMER]), to: () => ({ emit: tell }) };
    const delivery = { again: this.again() };
    socketEvents.get(event)?.(socket as unknown as Socket, copy(payload), this.#cloud, delivery);
  }

  #change(edit: (value: CloudData) => void): void {
    edit(this.#value as CloudData);
    this.rewrite(this.shared);
    if (this.isStrict || this.refusesUnknown)
      for (const { settings } of this.#value.accounts) forgetUnknown(settings.configuration);
    this.#remember();
  }

  #remember(): void {
    this.#history.push({ at: Date.now(), accounts: this.#value.accounts.map((account) => ({ ...account })) });
    if (this.#history.length > 200) this.#history.shift();
  }

  #before(milliseconds: number) {
    const at = Date.now() - milliseconds;
    return this.#history.findLast((version) => version.at <= at) ?? this.#history[0]!;
  }
}

const KNOWN = ['isAlexaLinked', 'isVanteriBlackSkinUser', 'locale', 'ssid', 'music'];

const unknownIn = (configuration: object): string[] =>
  Object.keys(configuration).filter((name) => !KNOWN.includes(name));

function forgetUnknown(configuration: Record<string, unknown>): void {
  for (const name of unknownIn(configuration)) delete configuration[name];
}

const namesUnknown = ({ url, body }: HttpRequest): boolean =>
  url.endsWith('/settings') && unknownIn(JSON.parse(String(body)).configuration ?? {}).length > 0;

const toHttp = ({ status = 200, json = {} }: Answer): HttpAnswer => ({
  status,
  headers: { date: new Date(Date.now()).toUTCString() },
  body: new TextEncoder().encode(JSON.stringify(json)),
});
