import type { Socket } from 'socket.io';
import { sleep } from '#/core/time';
import type { HttpAnswer, HttpRequest } from '#/platform/http';
import { hashToken } from '../../../../simulated-home/cloud/accounts/passwords';
import type { Cloud } from '../../../../simulated-home/cloud/cloud';
import type { Account, CloudData } from '../../../../simulated-home/cloud/cloudData';
import { cloudRoutes } from '../../../../simulated-home/cloud/cloudRoutes';
import { socketEvents } from '../../../../simulated-home/cloud/socketEvents';
import type { Answer } from '../../../../simulated-home/server/answer';
import { type AnswerFormat, reformatAnswer } from '../../../../simulated-home/server/answerFormat';
import { Faults } from '../../../../simulated-home/server/faults';
import { findRoute, HttpError } from '../../../../simulated-home/server/httpRouter';

export const TOKEN = 'token';
export const CUSTOMER = 'customer';

/** How the cloud and the network currently treat one phone. Times are in milliseconds. */
export interface Conditions {
  /** How long a save takes to arrive. */
  saveDelay?: number;
  /** How long the response to a GET request takes. */
  readDelay?: number;
  /** How old the data in the responses is. */
  responseAge?: number;
  /** Whether the phone can't reach the cloud. Responses that are on their way at this moment get lost. */
  isOffline?: boolean;
  /** The status with which saves are refused. */
  refusal?: number;
  /** Whether saves get lost on their way to the cloud. */
  losesSaves?: boolean;
  /** Whether saves arrive, but their responses get lost. */
  losesResponses?: boolean;
  /** Changes to the format of responses, such as leaving out empty lists. */
  answerFormat?: AnswerFormat;
}

/** The phone's end of the live channel. */
export interface EventReceiver {
  receive(event: string, payload: unknown): void;
}

/** The data of an account that its phones share. */
export type Shared = Pick<Account, 'settings' | 'effects'>;

const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value));

/** The cloud of the simulated home without its servers and its disk. Phones call it directly, in virtual time. */
export class VirtualCloud {
  readonly #conditions = new Map<string, Conditions>();
  readonly receivers = new Map<string, EventReceiver>();
  /**
   * Delays or replaces responses to all phones, as in the simulated home: `faults.add({ what: 'GET /settings', status: 503 })`.
   */
  readonly faults = new Faults();
  /** Returns after how many milliseconds an event is sent again, or 0 if it isn't repeated. */
  getRepeatDelay = (): number => 0;
  /** Returns how many milliseconds a request takes to arrive, in addition to the phone's `Conditions`. */
  getRequestDelay = (): number => 0;
  /** Called after each change, and may modify what the cloud has stored. */
  rewrite = (_shared: Shared): void => {};
  /** All requests so far, such as "Alice POST /settings". */
  readonly requests: string[] = [];

  #value: Pick<CloudData, 'accounts' | 'tokens'>;
  /** A cloud with only those parts that the simulated cloud's routes and events for the home need. */
  #cloud: Cloud;
  /** Earlier versions of the accounts, the latest last. */
  #history: { at: number; accounts: Account[] }[] = [];

  constructor(shared: Shared) {
    const account = { ...copy(shared), id: 'account', smoId: CUSTOMER } as Account;
    this.#value = { accounts: [account], tokens: { [hashToken(TOKEN)]: { accountId: account.id } } };
    const data = {
      value: this.#value,
      change: (edit: (value: CloudData) => void) => this.#change(edit),
      valueBefore: (milliseconds: number) => this.#valueBefore(milliseconds),
    };
    this.#cloud = { data } as unknown as Cloud;
    this.#remember();
  }

  /** What the cloud has stored. Tests can change it, as clients that don't merge changes do. */
  get storedAccount(): Shared {
    return this.#value.accounts[0]!;
  }

  /** Changes the conditions of a phone from now on. Undefined makes them normal again. */
  setConditions(phone: string, conditions: Conditions | undefined): void {
    if (conditions) this.#conditions.set(phone, { ...this.#conditions.get(phone), ...conditions });
    else this.#conditions.delete(phone);
  }

  /** Answers a request. After the request's timeout this rejects, but a save may still arrive. */
  answer(phone: string, request: HttpRequest): Promise<HttpAnswer> {
    const { method, url, timeout = 0 } = request;
    this.requests.push(`${phone} ${method} ${new URL(url).pathname}`);
    const late = sleep(timeout).then(() => Promise.reject(new Error(`timeout of ${timeout} ms exceeded`)));
    return Promise.race([this.handleRequest(phone, request), late]);
  }

  /** Carries out a request under the phone's `Conditions`. Tests can replace this with `interceptRequests`. */
  async handleRequest(phone: string, request: HttpRequest): Promise<HttpAnswer> {
    const { saveDelay = 50, readDelay = 50, responseAge, answerFormat = {} } = this.getConditions(phone);
    const failIfOffline = () => {
      if (this.getConditions(phone).isOffline) throw new Error('Network Error');
    };
    failIfOffline();
    await sleep(this.getRequestDelay());
    if (request.method === 'GET') {
      const answer = await this.#handle(request, responseAge);
      await sleep(readDelay);
      failIfOffline();
      return toHttp(reformatAnswer(answer, answerFormat));
    }
    await sleep(saveDelay);
    const { losesSaves, refusal, losesResponses } = this.getConditions(phone);
    if (losesSaves) return new Promise(() => {});
    if (refusal) return toHttp({ status: refusal });
    const answer = await this.#handle(request);
    if (losesResponses) throw new Error('Network Error');
    failIfOffline();
    return toHttp(answer);
  }

  getConditions(phone: string): Conditions {
    return this.#conditions.get(phone) ?? {};
  }

  async #handle({ method, url, headers = {}, body }: HttpRequest, behind?: number): Promise<Answer> {
    const { pathname: path, searchParams: query } = new URL(url);
    const fault = await this.faults.applyTo(`${method} ${path}`);
    if (fault?.status) return { status: fault.status, json: fault.body };
    const { route, params } = findRoute(cloudRoutes, method, path)!;
    const given = { method, path, params, query, headers: { authorization: headers.Authorization }, behind };
    try {
      return await route.handle({ ...given, body: body && JSON.parse(String(body)) }, this.#cloud);
    } catch (error) {
      if (error instanceof HttpError) return error;
      throw error;
    }
  }

  /** Handles an event that a phone sends on its live channel. */
  receive(phone: string, event: string, payload: unknown): void {
    const emit = (name: string, data: unknown) => {
      const text = JSON.stringify(data);
      for (const [other, receiver] of this.receivers)
        if (other !== phone) setTimeout(() => receiver.receive(name, JSON.parse(text)), 30);
    };
    const socket = { rooms: new Set([CUSTOMER]), to: () => ({ emit }) };
    const delivery = { again: this.getRepeatDelay() };
    socketEvents.get(event)?.(socket as unknown as Socket, copy(payload), this.#cloud, delivery);
  }

  #change(edit: (value: CloudData) => void): void {
    edit(this.#value as CloudData);
    this.rewrite(this.storedAccount);
    this.#remember();
  }

  #remember(): void {
    this.#history.push({ at: Date.now(), accounts: this.#value.accounts.map((account) => ({ ...account })) });
    if (this.#history.length > 200) this.#history.shift();
  }

  #valueBefore(milliseconds: number) {
    const at = Date.now() - milliseconds;
    return this.#history.findLast((version) => version.at <= at) ?? this.#history[0]!;
  }
}

/** Converts an answer as the cloud's server does. */
export const toHttp = ({ status = 200, json, content = JSON.stringify(json) ?? '' }: Answer): HttpAnswer => ({
  status,
  headers: { date: new Date(Date.now()).toUTCString() },
  body: new TextEncoder().encode(String(content)),
});
