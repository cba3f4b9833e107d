import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { getTermsAccepted } from '#/core/account/accountSlice';
import { getState } from '#/core/store/storeAccess';
import { renderInKit } from './kitPage/renderInKit';
import { Terms } from './Terms';
import { pressKey } from './testing/pressKey';

describe('the checkbox for the terms', () => {
  const checkbox = page.getByRole('checkbox');
  beforeEach(() => renderInKit(<RegistrationWithPrivacyPolicy />));

  it('stores whether the user accepts the terms', async () => {
    await userEvent.click(checkbox);
    await expect.element(checkbox).toBeChecked();
    expect(getTermsAccepted(getState())).toBe(true);

    await userEvent.click(checkbox);
    await expect.element(checkbox).not.toBeChecked();
    expect(getTermsAccepted(getState())).toBe(false);
  });

  it('is followed by two links that the keyboard reaches and opens', async () => {
    await pressKey(checkbox, '{Tab}');
    await expect.element(page.getByRole('link', { name: 'terms of use' })).toHaveFocus();
    await userEvent.keyboard('{Tab}');
    await expect.element(page.getByRole('link', { name: 'privacy policy' })).toHaveFocus();

    await userEvent.keyboard('{Enter}');

    await expect.poll(() => navigation.getCurrentRoute()?.name).toBe('ModalPrivacyPolicy');
  });
});

const Stack = createStackNavigator();
const navigation = createNavigationContainerRef<Record<string, undefined>>();

/** Shows the checkbox on a screen from which the privacy policy can be opened. */
const RegistrationWithPrivacyPolicy = () => (
  <NavigationContainer ref={navigation}>
    <Stack.Navigator>
      <Stack.Screen name="register" component={Registration} />
      <Stack.Screen name="ModalPrivacyPolicy" component={PrivacyPolicy} />
    </Stack.Navigator>
  </NavigationContainer>
);
const Registration = () => <Terms />;
const PrivacyPolicy = () => null;
