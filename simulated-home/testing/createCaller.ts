import type { Cloud } from '../cloud/cloud.ts';

export interface Answered {
  status: number;
  /** Parsed JSON, or the text of anything else. */
  body: unknown;
}

/** An app's way to the cloud's paths, for tests: `await call('GET /settings')`. */
export interface CloudCaller {
  (what: string, body?: unknown): Promise<Answered>;
  readonly account: { accountToken: string; user: { id: string; smoId: string } };
  logIn(credentials: { email: string; password: string }): Promise<CloudCaller>;
  register(email: string, locale?: string): Promise<CloudCaller>;
}

export function createCaller(cloud: Pick<Cloud, 'url'>, account?: CloudCaller['account']): CloudCaller {
  async function call(what: string, body?: unknown): Promise<Answered> {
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
  async function enter(what: string, body: object): Promise<CloudCaller> {
    const answer = await call(what, body);
    if (answer.status >= 300) throw new Error(`${what}: ${answer.status} ${JSON.stringify(answer.body)}`);
    return createCaller(cloud, answer.body as CloudCaller['account']);
  }
  return Object.assign(call, {
    account: account!,
    logIn: (credentials: object) => enter('POST /auth/login', credentials),
    register: (email: string, locale = 'en') =>
      enter('POST /auth/register', {
        email,
        password: 'long enough',
        firstName: 'Kim',
        lastName: '',
        locale,
        acceptedDataPrivacyPolicyVersion: '2020-08-25',
        acceptedTermsOfUseVersion: '2020-08-25',
      }),
  });
}
