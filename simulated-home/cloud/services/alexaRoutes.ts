import { HttpError, type Route } from '../../server/httpRouter.ts';
import { forAccount } from '../accounts/accounts.ts';
import { createToken } from '../accounts/passwords.ts';
import type { Cloud } from '../cloud.ts';
import type { Account } from '../cloudData.ts';
import { html, page } from '../pages/page.ts';

const APP_LINK = 'pmr://link/alexa';

/**
 * Browsers can't open the app's "pmr:" links, so this link points to the phone process, which then passes the "pmr:"
 * link on to the app.
 */
function appLink(phone: string | undefined, parameters: Record<string, string>): string {
  const link = `${APP_LINK}?${new URLSearchParams(parameters)}`;
  if (!phone || !URL.canParse(phone) || new URL(phone).protocol !== 'http:') return link;
  return `${new URL('/open', phone)}?${new URLSearchParams({ link })}`;
}

const text = (content: string) => ({ content, type: 'text/plain; charset=utf-8' });

const setAlexa = ({ data }: Cloud, account: Account, alexa: Account['alexa']) =>
  data.change(() => {
    account.alexa = alexa;
  });

/** Links an account with Alexa. The consent page stands in for Alexa's own. */
export const alexaRoutes: readonly Route<Cloud>[] = [
  {
    method: 'GET',
    path: '/alexa/status',
    handle: forAccount((_request, { account }) => ({
      json: { accountLink: { status: account.alexa.isLinked ? 'LINKED' : 'NOT_LINKED' } },
    })),
  },
  {
    method: 'GET',
    path: '/alexa/account-linking-urls',
    handle: forAccount((_request, { cloud, account }) => {
      const pending = { state: createToken(), code: createToken() };
      setAlexa(cloud, account, { ...account.alexa, pending });
      const consent = `${cloud.url}/alexa/consent/${pending.state}`;
      return { json: { url: consent, fallbackUrl: `${consent}?web=true` } };
    }),
  },
  {
    method: 'GET',
    path: '/alexa/consent/:state',
    handle({ params: { state = '' }, query, headers: { referer } }, { data }) {
      const pending = data.value.accounts.find(({ alexa }) => alexa.pending?.state === state)?.alexa.pending;
      if (!pending) throw new HttpError(404, 'Unknown request');
      const denied = {
        error: 'access_denied',
        error_description: 'The customer denied the account linking request.',
        state,
      };
      const consent = {
        code: pending.code,
        ...(query.has('web') && { scope: 'alexa::skills:account_linking' }),
        state,
      };
      return page({
        title: 'Alexa would like to control your devices',
        body: html`<p>Alexa will be able to switch the devices of your Tovra Home account.</p>
<p><a href="${appLink(referer, consent)}">Allow</a></p>
<p><a href="${appLink(referer, denied)}">Not now</a></p>`,
      });
    },
  },
  {
    method: 'GET',
    path: '/alexa/login-with-alexa',
    handle: forAccount(({ query }, { cloud, account }) => {
      // The state proves that this account started the linking, and not an attacker who has sent the user a link.
      const { pending } = account.alexa;
      if (!pending || query.get('state') !== pending.state || query.get('code') !== pending.code) {
        throw new HttpError(400, 'This consent is not for this account');
      }
      setAlexa(cloud, account, { isLinked: true });
      return text('success');
    }),
  },
  {
    method: 'GET',
    path: '/alexa/code',
    handle: forAccount((_request, { cloud, account }) => {
      const code = `code-${createToken()}`;
      setAlexa(cloud, account, { ...account.alexa, code });
      return text(code);
    }),
  },
  {
    method: 'GET',
    path: '/alexa/app',
    handle({ query }, cloud) {
      const phone = query.get('phone') ?? 'http://127.0.0.1:4600';
      const request = {
        client_id: 'alexa',
        redirect_uri: `${cloud.url}/alexa/redirect`,
        response_type: 'code',
        scope: 'smarthome',
        state: createToken(),
      };
      return page({
        title: 'Alexa',
        body: html`<form><label>Address of the phone <input name="phone" value="${phone}"></label></form>
<p><a href="${appLink(phone, request)}">Link Tovra Home</a></p>`,
      });
    },
  },
  {
    method: 'GET',
    path: '/alexa/redirect',
    handle({ query }, cloud) {
      const code = query.get('code');
      const account = code && cloud.data.value.accounts.find(({ alexa }) => alexa.code === code);
      if (account) setAlexa(cloud, account, { isLinked: true });
      const answer = [...query].map(([name, value]) => html`<li>${name}: ${value}</li>`);
      return page({
        title: account ? 'Alexa is linked with Tovra Home' : 'Alexa is not linked',
        body: html`<p>The app has answered:</p><ul>${answer}</ul>`,
      });
    },
  },
  {
    method: 'DELETE',
    path: '/alexa/disabling',
    handle: forAccount((_request, { cloud, account }) => {
      if (!account.alexa.isLinked) return { json: { error: 'The account is not linked' } };
      setAlexa(cloud, account, { isLinked: false });
      return { json: { success: true } };
    }),
  },
];
