import { beforeEach, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AuthRoute } from '#/core/navigation/routes';
import { button } from '#/ui/testing/button';
import { emailField, listAlerts, openWithoutLogin } from '../testing/signInScreens';

const api = vi.hoisted(() => ({ profileRequestPasswordReset: vi.fn() }));
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => api }));
vi.mock('#/core/connectivity', () => ({ isPhoneOffline: async () => false }));

beforeEach(() => {
  api.profileRequestPasswordReset.mockReset();
  openWithoutLogin(AuthRoute.FORGOT_PASSWORD);
});

it('asks for an address before it sends anything', async () => {
  await button('Email me').click();

  await expect.element(page.getByText('Please enter your e-mail address')).toBeVisible();
  expect(api.profileRequestPasswordReset).not.toHaveBeenCalled();
});

it('sends the address in lower case, and confirms the request', async () => {
  api.profileRequestPasswordReset.mockResolvedValue({ success: true });

  await userEvent.fill(emailField, 'Kim@Tovra.example');
  await userEvent.keyboard('{Enter}');

  await expect.element(page.getByText(/We have sent you an e-mail/)).toBeVisible();
  expect(api.profileRequestPasswordReset).toHaveBeenCalledExactlyOnceWith('kim@tovra.example');
});

it('keeps the address for another attempt if the cloud can’t send an e-mail', async () => {
  api.profileRequestPasswordReset.mockResolvedValue({ success: false });

  await userEvent.fill(emailField, 'Kim@Tovra.example');
  await button('Email me').click();

  await expect.poll(listAlerts).toEqual(['Houston, we got a problem']);
  await expect.element(emailField).toHaveValue('Kim@Tovra.example');
  await expect.element(button('Email me')).toBeEnabled();
});
