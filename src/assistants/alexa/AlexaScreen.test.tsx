import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { showScreens } from '#/control/testing/showScreens';
import { appActions, getIsAlexaLinked } from '#/core/appSlice';
import { ALEXA_REDIRECT_ORIGINS } from '#/core/environment';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { SettingRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { createDeferred } from '#/core/testing/createDeferred';
import { untilIdle } from '#/core/testing/untilIdle';
import { button } from '#/ui/testing/button';
import { AlexaScreen } from './AlexaScreen';

/*
 * Users link their account with Alexa, so that Alexa can control their devices. They either start in this app, which opens
 * Alexa's consent page, or in the Alexa app, which sends this app a request.
 */

/** The requests to the cloud, with their usual responses. */
const cloud = vi.hoisted(() => {
  const respondWith = (response?: unknown) => vi.fn(async () => response);
  return {
    getAlexaLinkingStatus: respondWith(undefined),
    getAlexaLinkingUrls: respondWith({
      url: 'https://alexa.example/in-the-app',
      fallbackUrl: 'https://alexa.example/on-the-web',
    }),
    getAlexaLinkingCode: respondWith({ success: true, code: 'linking-code' }),
    loginWithAlexa: respondWith({ status: 'success' }),
    unlinkAlexa: respondWith(undefined),
  };
});
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => cloud }));
const isInstalled = vi.hoisted(() => vi.fn(async () => true));
vi.mock('#/platform/installedApps', () => ({ isInstalled }));

/** The addresses that were opened in the browser or in Alexa. */
let openedAddresses: string[];
const LINKED = { accountLink: { status: 'LINKED' } };
const NOT_LINKED = { accountLink: { status: 'NOT_LINKED' } };
/** The parameters of the link with which Alexa returns to the app after the user's consent. */
const consent = { code: 'consent-code', state: 'consent-state' };

beforeEach(async () => {
  vi.resetAllMocks(); // restores the usual responses
  openedAddresses = recordOpenedAddresses();
  await showScreens(openTestControls(), { Settings: null, [SettingRoute.ALEXA]: <AlexaScreen /> });
});

describe('linking the account with Alexa', () => {
  const success = page.getByText('Tovra was successfully connected to Alexa.');

  it('is shown as done if another phone has done it', async () => {
    cloud.getAlexaLinkingStatus.mockResolvedValue(LINKED);

    navigate(SettingRoute.ALEXA, {});

    await expect.element(page.getByText('Tovra is linked to Alexa')).toBeVisible();
    expect(getIsAlexaLinked(getState())).toBe(true);
  });

  it.each([
    ['in the Alexa app', consent],
    ['on the web', { ...consent, scope: 'alexa::skills:account_linking' }],
  ])('is done once the cloud has accepted the user’s consent %s', async (_, params) => {
    navigate(SettingRoute.ALEXA, params);

    await expect.element(success).toBeVisible();
    expect(cloud.loginWithAlexa).toHaveBeenCalledExactlyOnceWith(consent);
    expect(getIsAlexaLinked(getState())).toBe(true);
  });

  it('is not undone by a late response with an older status', async () => {
    const firstStatus = createDeferred<object>();
    cloud.getAlexaLinkingStatus.mockReturnValueOnce(firstStatus.promise);
    navigate(SettingRoute.ALEXA, {});
    await expect.element(button('Link to Alexa')).toBeVisible();

    returnFromAlexa(consent);
    await expect.element(success).toBeVisible();

    firstStatus.resolve(NOT_LINKED);
    await untilIdle();

    await expect.element(success).toBeVisible();
    expect(getIsAlexaLinked(getState())).toBe(true);
  });

  it('is still shown as done if the cloud can’t report the status', async () => {
    dispatch(appActions.setIsAlexaLinked(true));
    cloud.getAlexaLinkingStatus.mockRejectedValue(new Error('any error'));

    navigate(SettingRoute.ALEXA, {});
    await expect.poll(() => cloud.getAlexaLinkingStatus).toHaveBeenCalled();
    await untilIdle();

    await expect.element(page.getByText('Tovra is linked to Alexa')).toBeVisible();
    expect(getIsAlexaLinked(getState())).toBe(true);
  });

  it('is not undone by a later consent that the cloud refuses', async () => {
    dispatch(appActions.setIsAlexaLinked(true));
    cloud.loginWithAlexa.mockResolvedValue({ status: 'error', error: 'any error' });

    navigate(SettingRoute.ALEXA, consent);

    await expect.element(page.getByText('An error happened. Could not link to alexa.')).toBeVisible();
    expect(getIsAlexaLinked(getState())).toBe(true);
  });
});

describe('a user who starts to link the account in this app', () => {
  async function startLinking() {
    navigate(SettingRoute.ALEXA, {});
    await button('Link to Alexa').click();
    await button('Confirm').click();
  }

  it.each([
    ['in the Alexa app', { hasApp: true, address: 'https://alexa.example/in-the-app' }],
    [
      'on the web if the phone lacks the Alexa app',
      { hasApp: false, address: 'https://alexa.example/on-the-web' },
    ],
  ])('gets to the consent page %s', async (_, { hasApp, address }) => {
    isInstalled.mockResolvedValue(hasApp);

    await startLinking();

    await expect.poll(() => openedAddresses).toEqual([address]);
  });

  it('can start again after returning from the consent page without an answer', async () => {
    await startLinking();
    await expect.element(page.getByText('Linking Alexa...')).toBeVisible();

    document.dispatchEvent(new Event('visibilitychange')); // as a browser does when the user is back in the app

    await expect.element(button('Link to Alexa')).toBeVisible();
  });

  it('can start again after refusing on the consent page', async () => {
    await startLinking();
    await expect.element(page.getByText('Linking Alexa...')).toBeVisible();

    returnFromAlexa({
      error: 'access_denied',
      error_description: 'Access not permitted.',
      state: 'any-state',
    });

    await expect.element(button('Link to Alexa')).toBeVisible();
    expect(getIsAlexaLinked(getState())).toBe(false);
  });

  it('can start again if the cloud has no address of the consent page', async () => {
    cloud.getAlexaLinkingUrls.mockClear().mockResolvedValue(undefined);
    await startLinking();
    await expect.poll(() => cloud.getAlexaLinkingUrls).toHaveBeenCalled();

    await expect.element(button('Link to Alexa')).toBeVisible();
    expect(openedAddresses).toEqual([]);
  });
});

describe('unlinking the account', () => {
  beforeEach(async () => {
    dispatch(appActions.setIsAlexaLinked(true));
    navigate(SettingRoute.ALEXA, {});
    await button('Unlink Alexa').click();
  });

  it('shows its result even if the user closes the sheet before the cloud responds', async () => {
    const response = createDeferred();
    cloud.unlinkAlexa.mockReturnValueOnce(response.promise);
    await button('Confirm').click();
    await button('Cancel').click(); // only closes the sheet, since the request has been sent
    await expect.element(button('Confirm')).not.toBeInTheDocument();
    await expect.element(page.getByText('Tovra is linked to Alexa')).toBeVisible();

    cloud.getAlexaLinkingStatus.mockResolvedValue(NOT_LINKED);
    response.resolve();

    await expect.element(button('Link to Alexa')).toBeVisible();
  });

  it.each([
    ['is still linked', { status: LINKED, message: 'Alexa could not be unlinked. Please try again.' }],
    ['is no longer linked', { status: NOT_LINKED, message: 'Tovra was successfully unlinked from Alexa.' }],
  ])('shows its result if the request times out and the account %s', async (_, { status, message }) => {
    cloud.getAlexaLinkingStatus.mockResolvedValue(status);
    cloud.unlinkAlexa.mockRejectedValue(new Error('timeout'));

    await button('Confirm').click();

    await expect.element(page.getByText(message)).toBeVisible();
  });
});

it('a user with a linked account can download the Alexa app if the phone lacks it', async () => {
  isInstalled.mockResolvedValue(false);
  dispatch(appActions.setIsAlexaLinked(true));
  navigate(SettingRoute.ALEXA, {});

  await button('Download Alexa App').click();

  expect(openedAddresses).toEqual(['https://play.google.com/store/apps/details?id=com.amazon.dee.app']);
});

// The Alexa app has opened this app, and waits for its answer.
describe('a request from Alexa', () => {
  const answerAddress = `${ALEXA_REDIRECT_ORIGINS[0]}/answer`;
  // The app opens one of these addresses. That of a refusal ends with a description.
  const code = `${answerAddress}?code=linking-code&state=request-state&source=app`;
  const refusal = expect.stringContaining(`${answerAddress}?error=access_denied&state=request-state&`);

  beforeEach(() => {
    navigate(SettingRoute.ALEXA, {
      client_id: 'alexa',
      redirect_uri: answerAddress,
      response_type: 'code',
      scope: 'smarthome',
      state: 'request-state',
    });
  });

  it('is answered with the code that gives Alexa access, once the user has confirmed it', async () => {
    await button('Confirm').click();

    await expect.poll(() => openedAddresses).toEqual([code]);
  });

  it('is answered with a refusal if the user presses "Cancel"', async () => {
    await button('Cancel').click();

    await expect.poll(() => openedAddresses).toEqual([refusal]);
  });

  it('gets a single answer if the user presses "Cancel" twice while the app waits for the code', async () => {
    const linkingCode = createDeferred<object>();
    cloud.getAlexaLinkingCode.mockReturnValueOnce(linkingCode.promise);
    await button('Confirm').click();
    const cancel = button('Cancel').element() as HTMLElement;
    cancel.click();
    await untilIdle();
    cancel.click(); // While the sheet slides away, keys and screen readers can still press its buttons.
    await expect.element(button('Link to Alexa')).toBeVisible();

    linkingCode.resolve({ success: true, code: 'linking-code' });
    await untilIdle();

    await expect.element(button('Cancel')).not.toBeInTheDocument();
    expect(openedAddresses).toEqual([refusal]);
  });
});

/** Changes the parameters of the open screen, as a link from Alexa's page does. */
const returnFromAlexa = (params: object) => navigationRef.setParams(params as never);

/** Returns a list to which each address is added that the app opens in a new window. */
function recordOpenedAddresses() {
  const addresses: string[] = [];
  vi.spyOn(window, 'open').mockImplementation((address) => {
    if (address) addresses.push(String(address));
    // `openAddressWhenKnown` opens a window without an address, and sets the address once the cloud has responded.
    return {
      location: { replace: (later: string) => addresses.push(later) },
      close() {},
    } as unknown as Window;
  });
  return addresses;
}
