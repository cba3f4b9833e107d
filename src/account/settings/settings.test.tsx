import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute, SettingRoute } from '#/core/navigation/routes';
import { getState } from '#/core/store/storeAccess';
import { i18n } from '#/i18n/i18n';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { TermsOfUseModal } from '../legal/LegalModal';
import { AdminEntry } from './AdminEntry';

const getTermsOfUse = vi.hoisted(() => vi.fn());
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => ({ getTermsOfUse }) }));
vi.mock('#/core/environment', async (original) => ({ ...(await original<object>()), PIN: '4711' }));

const Stack = createStackNavigator();

const open = () =>
  renderInKit(
    <NavigationContainer ref={navigationRef}>
      <Stack.Navigator screenOptions={{ headerShown: false }}>
        <Stack.Screen name={SettingRoute.SETTING} component={AdminEntry} />
        <Stack.Screen name={ModalRoute.TERMS_OF_USE} component={TermsOfUseModal} />
      </Stack.Navigator>
    </NavigationContainer>,
  );

test('a legal text is requested until it has arrived, and again after a change of language', async () => {
  open();
  await expect.poll(() => navigationRef.isReady()).toBe(true);
  const visit = async () => {
    navigate(ModalRoute.TERMS_OF_USE);
    await expect.element(page.getByText('Terms of use', { exact: true })).toBeVisible();
  };
  const leave = async () => {
    navigationRef.goBack();
    await expect.element(page.getByText('Terms of use', { exact: true })).not.toBeInTheDocument();
  };
  getTermsOfUse.mockRejectedValueOnce(new Error('no network'));
  await visit();
  await leave();
  getTermsOfUse.mockResolvedValue({ version: '2', content: '# Terms of use\n\nBe **kind**.' });
  await visit();
  await expect.element(page.getByText('kind')).toBeVisible();
  await leave();
  await visit();
  await expect.element(page.getByText('kind')).toBeVisible();
  expect(getTermsOfUse).toHaveBeenCalledTimes(2);
  await leave();

  getTermsOfUse.mockResolvedValue({ version: '2', content: 'Sei **freundlich**.' });
  await i18n.changeLanguage('de');
  navigate(ModalRoute.TERMS_OF_USE);
  await expect.element(page.getByText('freundlich')).toBeVisible();
  await i18n.changeLanguage('en');
});

test('a tap and a swipe down on the version ask for the PIN, and later leave the admin mode', async () => {
  open();
  const version = page.getByText(/^version/);
  const tapAndSwipeDown = async () => {
    await version.click();
    const element = version.element();
    const { x, y } = element.getBoundingClientRect();
    const fire = (type: string, dy: number) =>
      element.dispatchEvent(
        new MouseEvent(type, { bubbles: true, clientX: x + 5, clientY: y + 5 + dy, buttons: 1 }),
      );
    fire('mousedown', 0);
    fire('mousemove', 40);
    fire('mouseup', 40);
  };
  await tapAndSwipeDown();
  const pin = page.getByLabelText('PIN', { exact: true }).last();
  await userEvent.type(pin, '471');
  expect(getState().app.isAdmin).toBe(false);
  await userEvent.type(pin, '1');
  expect(getState().app.isAdmin).toBe(true);
  await expect.element(pin).not.toBeInTheDocument();
  await tapAndSwipeDown();
  await expect.poll(() => getState().app.isAdmin).toBe(false);
});
