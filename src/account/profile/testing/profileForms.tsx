import { NavigationContainer } from '@react-navigation/native';
import { createStackNavigator } from '@react-navigation/stack';
import type { ComponentType } from 'react';
import { expect } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { navigationRef } from '#/core/navigation/navigation';
import { button, openScreen } from '#/effects/testing/showScreens';
import { AlertProvider } from '#/ui/alerts/AlertProvider';
import { renderInKit } from '#/ui/kitPage/renderInKit';

const Stack = createStackNavigator();
const Profile = () => null;

/** Opens a form on top of the profile. The names of these screens are "Form" and "Profile". */
export async function openFormFromProfile(form: ComponentType) {
  const routes = [{ name: 'Profile' }, { name: 'Form' }];
  renderInKit(
    <AlertProvider>
      <NavigationContainer ref={navigationRef} initialState={{ index: 1, routes }}>
        <Stack.Navigator screenOptions={{ animation: 'none' }}>
          <Stack.Screen name="Profile" component={Profile} />
          <Stack.Screen name="Form" component={form} />
        </Stack.Navigator>
      </NavigationContainer>
    </AlertProvider>,
  );
  await expect.poll(openScreen).toBe('Form');
}

export const field = (name: string) => page.getByLabelText(name, { exact: true });

/** Expects an alert with this text, and closes it. */
export async function expectAndCloseAlert(text: string) {
  await expect.element(page.getByRole('alertdialog').getByText(text)).toBeVisible();
  await userEvent.click(button('OK'));
}
