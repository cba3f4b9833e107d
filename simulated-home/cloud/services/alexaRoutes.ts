import { HttpError, type Route } from '../../server/httpRouter.ts';
import { forAccount } from '../accounts/accounts.ts';
import { createToken } from '../accounts/passwords.ts';
import type { Cloud } from '../cloud.ts';
import type { Account } from '../cloudData.ts';
import { html, page } from '../pages/page.ts';

/** Where the app takes over again after the consent. */
const APP_LINK = 'pmr://link/alexa';

const appLink = (parameters: Record<string, string>) => `${APP_LINK}?${new URLSearchParams(parameters)}`;

const text = (content: string) => ({ content, type: 'text/plain; charset=utf-8' });

const setAlexa = ({ data }: Cloud, account: Account, alexa: Account['alexa']) =>
  data.change(() => {
    account.alexa = alexa;
  });

/** Linking the account with Alexa, whose own side the consent page plays. */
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
      return { json: { url: consent, fallbackUrl: consent } };
    }),
  },
  {
    method: 'GET',
    path: '/alexa/consent/:state',
    handle({ params: { state = '' } }, { data }) {
      const pending = data.value.accounts.find(({ alexa }) => alexa.pending?.state === state)?.alexa.pending;
      if (!pending) throw new HttpError(404, 'Unknown request');
      const denied = {
        error: 'access_denied',
        error_description: 'The customer denied the account linking request.',
        state,
      };
      return page({
        title: 'Alexa would like to control your devices',
        body: html`<p>Alexa will be able to switch the devices of your Tovra Home account.</p>
<p><a href="${appLink({ code: pending.code, state })}">Allow</a></p>
<p><a href="${appLink(denied)}">Not now</a></p>`,
      });
    },
  },
  {
    method: 'GET',
    path: '/alexa/login-with-alexa',
    handle: forAccount(({ query }, { cloud, account }) => {
      // The state shows that this account asked for the linking, not somebody who sent it a link.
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
    handle: forAccount(() => text(`code-${createToken()}`)),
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
