import type { Cloud } from '../cloud/cloud.ts';

export interface CloudResponse {
  status: number;
  /** The parsed JSON, or the text of any other response. */
  body: unknown;
}

/** The password of all accounts that `register` creates. */
export const REGISTERED_PASSWORD = 'long enough';

/** Sends requests to the cloud like an app, for tests: `await call('GET /settings')`. */
export interface CloudCaller {
  (what: string, body?: unknown): Promise<CloudResponse>;
  readonly account: { accountToken: string; user: { id: string; smoId: string } };
  logIn(credentials: { email: string; password: string }): Promise<CloudCaller>;
  register(email: string, locale?: string): Promise<CloudCaller>;
}

export function createCaller(cloud: Pick<Cloud, 'url'>, account?: CloudCaller['account']): CloudCaller {
  async function call(what: string, body?: unknown): Promise<CloudResponse> {
    const [method, path] = what.split(' ');
    const answer = await fetch(cloud.url + path, {
      method,
      headers: {
        'Content-Type': 'application/json',
        ...(account && { Authorization: `Bearer ${account.accountToken}` }),
      },
      body: method === 'GET' ? undefined : JSON.stringify(body),
    });
    const text = await answer.text();
    const isJson = answer.headers.get('content-type')?.startsWith('application/json');
    return { status: answer.status, body: isJson ? JSON.parse(text) : text };
  }
  async function authenticate(what: string, body: object): Promise<CloudCaller> {
    const answer = await call(what, body);
    if (answer.status >= 300) throw new Error(`${what}: ${answer.status} ${JSON.stringify(answer.body)}`);
    return createCaller(cloud, answer.body as CloudCaller['account']);
  }
  return Object.assign(call, {
    account: account!,
    logIn: (credentials: object) => authenticate('POST /auth/login', credentials),
    register: (email: string, locale = 'en') =>
      authenticate('POST /auth/register', {
        email,
        password: REGISTERED_PASSWORD,
        firstName: 'Kim',
        lastName: '',
        locale,
        acceptedDataPrivacyPolicyVersion: '2020-08-25',
        acceptedTermsOfUseVersion: '2020-08-25',
      }),
  });
}
