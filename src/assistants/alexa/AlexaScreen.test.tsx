import { beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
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

const cloud = vi.hoisted(() => ({
  getAlexaLinkingStatus: vi.fn(),
  getAlexaLinkingUrls: vi.fn(),
  getAlexaLinkingCode: vi.fn(),
  loginWithAlexa: vi.fn(),
  unlinkAlexa: vi.fn(),
}));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => cloud }));
const isInstalled = vi.hoisted(() => vi.fn());
vi.mock('#/platform/installedApps', () => ({ isInstalled }));

/** The addresses that were opened in the browser or in Alexa. */
let openedAddresses: string[];
const LINKED = { accountLink: { status: 'LINKED' } };
const NOT_LINKED = { accountLink: { status: 'NOT_LINKED' } };
/** The parameters of the link with which Alexa returns to the app after the user's consent. */
const consent = { code: 'consent-code', state: 'consent-state' };

beforeEach(async () => {
  vi.resetAllMocks();
  openedAddresses = recordOpenedAddresses();
  isInstalled.mockResolvedValue(true);
  cloud.getAlexaLinkingStatus.mockResolvedValue(undefined);
  cloud.getAlexaLinkingUrls.mockResolvedValue({ url: 'https://alexa.example/consent' });
  cloud.loginWithAlexa.mockResolvedValue({ status: 'success' });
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

  it('is done once the cloud has accepted the user’s consent', async () => {
    navigate(SettingRoute.ALEXA, consent);

    await expect.element(success).toBeVisible();
    expect(cloud.loginWithAlexa).toHaveBeenCalledExactlyOnceWith(consent);
    expect(getIsAlexaLinked(getState())).toBe(true);
  });

  it('is not undone by a late response with an older status', async () => {
    const firstStatus = createDeferred<object>();
    cloud.getAlexaLinkingStatus.mockReturnValueOnce(firstStatus.promise);
    navigate(SettingRoute.ALEXA, {});
    await expect.element(button('Link to Alexa')).toBeVisible();

    navigationRef.setParams(consent as never); // as a link from Alexa's page does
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
    await userEvent.click(button('Link to Alexa'));
    await userEvent.click(button('Confirm'));
  }

  it('gets to Alexa’s consent page, whose address comes from the cloud', async () => {
    await startLinking();

    await expect.poll(() => openedAddresses).toEqual(['https://alexa.example/consent']);
  });

  it('can start again after returning from the consent page without an answer', async () => {
    await startLinking();
    await expect.element(page.getByText('Linking Alexa...')).toBeVisible();

    document.dispatchEvent(new Event('visibilitychange')); // as a browser does when the user is back in the app

    await expect.element(button('Link to Alexa')).toBeVisible();
  });

  it('can start again if the cloud has no address of the consent page', async () => {
    cloud.getAlexaLinkingUrls.mockResolvedValue(undefined);
    await startLinking();

    await expect.element(button('Link to Alexa')).toBeVisible();
    expect(openedAddresses).toEqual([]);
  });
});

describe('unlinking the account', () => {
  beforeEach(async () => {
    dispatch(appActions.setIsAlexaLinked(true));
    navigate(SettingRoute.ALEXA, {});
    await userEvent.click(button('Unlink Alexa'));
  });

  it('shows its result even if the user closes the sheet before the cloud responds', async () => {
    const response = createDeferred();
    cloud.unlinkAlexa.mockReturnValueOnce(response.promise);
    await userEvent.click(button('Confirm'));
    await userEvent.click(button('Cancel')); // only closes the sheet, since the request has been sent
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

    await userEvent.click(button('Confirm'));

    await expect.element(page.getByText(message)).toBeVisible();
  });
});

it('a user with a linked account can download the Alexa app if the phone lacks it', async () => {
  isInstalled.mockResolvedValue(false);
  dispatch(appActions.setIsAlexaLinked(true));
  navigate(SettingRoute.ALEXA, {});

  await userEvent.click(button('Download Alexa App'));

  expect(openedAddresses).toEqual(['https://play.google.com/store/apps/details?id=com.amazon.dee.app']);
});

// The Alexa app has opened this app, and waits for its answer.
describe('a request from Alexa', () => {
  const refusal = expect.stringContaining('/back?error=access_denied&state=request-state&'); // a description follows
  beforeEach(() => {
    navigate(SettingRoute.ALEXA, {
      client_id: 'alexa',
      redirect_uri: `${ALEXA_REDIRECT_ORIGINS[0]}/back`,
      response_type: 'code',
      scope: 'smarthome',
      state: 'request-state',
    });
  });

  it('is answered with the code that gives Alexa access, once the user has confirmed it', async () => {
    cloud.getAlexaLinkingCode.mockResolvedValue({ success: true, code: 'linking-code' });
    await userEvent.click(button('Confirm'));

    await expect
      .poll(() => openedAddresses)
      .toEqual([`${ALEXA_REDIRECT_ORIGINS[0]}/back?code=linking-code&state=request-state&source=app`]);
  });

  it('is refused only once if the user double-clicks', async () => {
    await userEvent.dblClick(button('Cancel'));

    await expect.element(button('Link to Alexa')).toBeVisible();
    expect(openedAddresses).toEqual([refusal]);
  });

  it('can still be refused while the app waits for the code that gives Alexa access', async () => {
    const linkingCode = createDeferred<object>();
    cloud.getAlexaLinkingCode.mockReturnValueOnce(linkingCode.promise);
    await userEvent.click(button('Confirm'));
    await userEvent.click(button('Cancel'));
    await expect.element(button('Link to Alexa')).toBeVisible();

    linkingCode.resolve({ success: true, code: 'linking-code' });

    await untilIdle();
    await expect.element(button('Cancel')).not.toBeInTheDocument();
    expect(openedAddresses).toEqual([refusal]);
  });
});

/** Returns a list to which each address is added that the app opens in a new window. */
function recordOpenedAddresses() {
  const addresses: string[] = [];
  vi.spyOn(window, 'open').mockImplementation((address) => {
    if (address) addresses.push(String(address));
    // The app opens some windows before it knows their address.
    const location = { replace: (later: string) => addresses.push(later) };
    return { location, close: () => {} } as unknown as Window;
  });
  return addresses;
}
