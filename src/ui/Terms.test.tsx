import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { getTermsAccepted } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import { renderInKit } from './kitPage/renderInKit';
import { Terms } from './Terms';

const Stack = createStackNavigator();
const navigation = createNavigationContainerRef();
const Register = () => <Terms />;
const Privacy = () => null;

test('the terms can be accepted, and opened with the keyboard', async () => {
  renderInKit(
    <NavigationContainer ref={navigation}>
      <Stack.Navigator>
        <Stack.Screen name="register" component={Register} />
        <Stack.Screen name="ModalPrivacyPolicy" component={Privacy} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
  const box = page.getByRole('checkbox');
  await userEvent.click(box);
  await expect.element(box).toBeChecked();
  expect(getTermsAccepted(getState())).toBe(true);
  await userEvent.click(box);
  expect(getTermsAccepted(getState())).toBe(false);

  await userEvent.keyboard('{Tab}{Tab}');
  await expect.element(page.getByRole('link', { name: 'privacy policy' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(navigation.getCurrentRoute()).toMatchObject({ name: 'ModalPrivacyPolicy' }));
});
