import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openTestControls } from '#/control/testing/openTestControls';
import { TestScreens } from '#/control/testing/TestScreens';
import { appActions, getIsAlexaLinked } from '#/core/appSlice';
import { ALEXA_REDIRECT_ORIGINS } from '#/core/environment';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { SettingRoute } from '#/core/navigation/routes';
import { openAddress } from '#/platform/links';
import { AlexaScreen } from './AlexaScreen';

const api = vi.hoisted(() => ({
  getAlexaLinkingStatus: vi.fn(),
  getAlexaLinkingUrls: vi.fn(),
  getAlexaLinkingCode: vi.fn(),
  loginWithAlexa: vi.fn(),
  unlinkAlexa: vi.fn(),
}));
/** The addresses that were opened in other apps. */
const opened = vi.hoisted((): string[] => []);
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
vi.mock('#/communication/cloud/socket/socket');
vi.mock('#/platform/installedApps', () => ({ isInstalled: async () => true }));
vi.mock('#/platform/links', () => ({
  openAddress: vi.fn(async (address: string) => void opened.push(address)),
  openAddressWhenKnown: async (find: () => Promise<string | undefined>) => {
    const address = await find();
    if (address) opened.push(address);
    return Boolean(address);
  },
}));

let home: ReturnType<typeof openTestControls>;
beforeEach(async () => {
  opened.length = 0;
  api.getAlexaLinkingStatus.mockResolvedValue(undefined);
  home = openTestControls();
  home.show(<TestScreens screens={{ Settings: () => null, [SettingRoute.ALEXA]: AlexaScreen }} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});

const button = (name: string) => page.getByRole('button', { name, exact: true });

/** Delays the next response to a call. Returns a function that sends it. */
function holdResponse(call: (typeof api)[keyof typeof api]): (answer: unknown) => void {
  let answer = (_answer: unknown) => {};
  call.mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve;
    }),
  );
  return answer;
}

test('shows that another phone has linked the account', async () => {
  api.getAlexaLinkingStatus.mockResolvedValue({ accountLink: { status: 'LINKED' } });
  navigate(SettingRoute.ALEXA, {});
  await expect.element(page.getByText('Tovra is linked to Alexa')).toBeVisible();
  expect(getIsAlexaLinked(home.store.getState())).toBe(true);
});

test('a late response with an older status does not undo a consent', async () => {
  const answerStatus = holdResponse(api.getAlexaLinkingStatus);
  navigate(SettingRoute.ALEXA, {});
  await expect.element(button('Link to Alexa')).toBeVisible();
  api.loginWithAlexa.mockResolvedValue({ status: 'success' });
  navigationRef.setParams({ code: 'a', state: 'b' } as never);
  const success = page.getByText('Tovra was successfully connected to Alexa.');
  await expect.element(success).toBeVisible();
  answerStatus({ accountLink: { status: 'NOT_LINKED' } });
  await new Promise((resolve) => setTimeout(resolve));
  await expect.element(success).toBeVisible();
  expect(getIsAlexaLinked(home.store.getState())).toBe(true);
});

test('a consent that the cloud refuses does not undo an earlier linking', async () => {
  home.store.dispatch(appActions.setIsAlexaLinked(true));
  api.loginWithAlexa.mockResolvedValue({ status: 'error', error: 'This consent is not for this account' });
  navigate(SettingRoute.ALEXA, { code: 'x', state: 'x' });
  await expect.element(page.getByText('An error happened. Could not link to alexa.')).toBeVisible();
  expect(getIsAlexaLinked(home.store.getState())).toBe(true);
});

test('the user can close the sheet while the account is being unlinked, and still sees the result', async () => {
  home.store.dispatch(appActions.setIsAlexaLinked(true));
  const answerUnlinking = holdResponse(api.unlinkAlexa);
  navigate(SettingRoute.ALEXA, {});
  await userEvent.click(button('Unlink Alexa'));
  await userEvent.click(button('Confirm'));
  await userEvent.click(button('Cancel'));
  await expect.element(button('Confirm')).not.toBeInTheDocument();
  await expect.element(page.getByText('Tovra is linked to Alexa')).toBeVisible();
  api.getAlexaLinkingStatus.mockResolvedValue({ accountLink: { status: 'NOT_LINKED' } });
  answerUnlinking(undefined);
  await expect.element(button('Link to Alexa')).toBeVisible();
});

test.each([
  ['LINKED', 'Alexa could not be unlinked. Please try again.'],
  ['NOT_LINKED', 'Tovra was successfully unlinked from Alexa.'],
])('an unlinking without a response shows the cloud’s current status: %s', async (status, shown) => {
  home.store.dispatch(appActions.setIsAlexaLinked(true));
  navigate(SettingRoute.ALEXA, {});
  await userEvent.click(button('Unlink Alexa'));
  api.getAlexaLinkingStatus.mockResolvedValue({ accountLink: { status } });
  api.unlinkAlexa.mockRejectedValue(new Error('timeout'));
  await userEvent.click(button('Confirm'));
  await expect.element(page.getByText(shown)).toBeVisible();
});

test('a user who returns from the consent page without an answer can start again', async () => {
  navigate(SettingRoute.ALEXA, {});
  api.getAlexaLinkingUrls.mockResolvedValue({ url: 'https://alexa.example' });
  await userEvent.click(button('Link to Alexa'));
  await userEvent.click(button('Confirm'));
  await expect.element(page.getByText('Linking Alexa...')).toBeVisible();
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.element(button('Link to Alexa')).toBeVisible();
});

test('without an address, the screen does not wait for Alexa', async () => {
  navigate(SettingRoute.ALEXA, {});
  api.getAlexaLinkingUrls.mockResolvedValue(undefined);
  await userEvent.click(button('Link to Alexa'));
  await userEvent.click(button('Confirm'));
  await expect.element(button('Link to Alexa')).toBeVisible();
  expect(opened).toEqual([]);
});

test('a request that is declined while its code is being loaded only gets the refusal', async () => {
  const answerCode = holdResponse(api.getAlexaLinkingCode);
  navigate(SettingRoute.ALEXA, {
    client_id: 'alexa',
    redirect_uri: `${ALEXA_REDIRECT_ORIGINS[0]}/back`,
    response_type: 'code',
    scope: 'smarthome',
    state: 's',
  });
  await userEvent.click(button('Confirm'));
  await userEvent.dblClick(button('Cancel'));
  await expect.element(button('Link to Alexa')).toBeVisible();
  answerCode({ success: true, code: 'c' });
  await expect.element(button('Cancel')).not.toBeInTheDocument();
  expect(opened).toEqual([expect.stringContaining('/back?error=access_denied&state=s&')]);
  expect(openAddress).toHaveBeenCalledOnce();
});
