import { z } from 'zod';
import { ACCOUNT_ENVIRONMENT } from '#/core/environment';
import { maybe } from '#/core/maybe';
import { describeFailure } from '#/core/requests/request';
import { connectionTimeouts } from '../../connectionTimeouts';
import { readSuccess, type SuccessAnswer } from './cloudAnswers';
import { requestFromCloud } from './requestFromCloud';

const urlsSchema = z.looseObject({ url: maybe(z.string()), fallbackUrl: maybe(z.string()) });
type AlexaLinkingUrls = z.infer<typeof urlsSchema>;

const statusSchema = z.looseObject({
  /** The account is linked only if `status` is "LINKED". */
  accountLink: maybe(z.looseObject({ status: maybe(z.string()) })),
});
type AlexaLinkingStatus = z.infer<typeof statusSchema>;

interface AlexaLogin {
  code: string;
  state: string;
  environment?: string;
}

type AlexaLoginResult = { status: unknown; error?: string };
type AlexaCodeResult = { success: true; code: unknown } | { success: false; error: unknown };

export const alexaService = {
  async getAlexaLinkingUrls(token: string): Promise<AlexaLinkingUrls> {
    return urlsSchema.parse(await requestFromCloud(token, 'GET', '/alexa/account-linking-urls'));
  },

  async getAlexaLinkingStatus(token: string): Promise<AlexaLinkingStatus> {
    return statusSchema.parse(await requestFromCloud(token, 'GET', '/alexa/status'));
  },

  async unlinkAlexa(token: string): Promise<SuccessAnswer> {
    return readSuccess(await requestFromCloud(token, 'DELETE', '/alexa/disabling'));
  },

  /** Never rejects. The status is "success" if the accounts were linked. */
  async loginWithAlexa(
    token: string,
    { code, state, environment = ACCOUNT_ENVIRONMENT }: AlexaLogin,
  ): Promise<AlexaLoginResult> {
    const query = new URLSearchParams({ code, state, environment });
    try {
      const options = { timeout: connectionTimeouts.alexaLogin, allowsPlainText: true };
      return { status: await requestFromCloud(token, 'GET', `/alexa/login-with-alexa?${query}`, options) };
    } catch (error) {
      return { status: 'error', error: describeFailure(error).message || 'Unknown error' };
    }
  },

  /** Never rejects. */
  getAlexaLinkingCode: (token: string): Promise<AlexaCodeResult> =>
    requestFromCloud(token, 'GET', '/alexa/code', { allowsPlainText: true }).then(
      (code) => ({ success: true, code }),
      (error: unknown) => ({ success: false, error }),
    ),
};
