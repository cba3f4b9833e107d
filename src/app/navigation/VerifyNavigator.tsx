import { createStackNavigator } from '@react-navigation/stack';
import { EmailVerificationScreen } from '#/account/signIn/EmailVerificationScreen';
import { AuthRoute } from '#/core/navigation/routes';
import { BackgroundImageContainer } from '#/ui/background/BackgroundImageContainer';
import { useScreenOptions } from '#/ui/navigation/useScreenOptions';

const Stack = createStackNavigator();

/** The screen for users who have yet to confirm their e-mail address. */
export const VerifyNavigator = () => (
  <BackgroundImageContainer>
    <Stack.Navigator screenOptions={useScreenOptions('screen')}>
      <Stack.Screen name={AuthRoute.VERIFY} component={EmailVerificationScreen} />
    </Stack.Navigator>
  </BackgroundImageContainer>
);
