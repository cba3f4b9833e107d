import { createStackNavigator } from '@react-navigation/stack';
import { AuthRoute, IntroRoute, ModalRoute } from '#/core/navigation/routes';
import { BackgroundImageContainer } from '#/ui/background/BackgroundImageContainer';
import { useScreenOptions } from '#/ui/navigation/useScreenOptions';
import { IntroPager } from './intro/IntroPager';
import { PrivacyPolicyModal, TermsOfUseModal } from './legal/LegalModal';
import { useLeavePartnerSkin } from './profile/useLeavePartnerSkin';
import { ForgotPasswordAuthScreen } from './signIn/ForgotPasswordAuthScreen';
import { LoginScreen } from './signIn/LoginScreen';
import { RegisterScreen } from './signIn/RegisterScreen';

const Stack = createStackNavigator();

/** All screens for users who aren't logged in, or whose login is still in progress. */
export function IntroNavigator() {
  useLeavePartnerSkin();
  return (
    <BackgroundImageContainer>
      <Stack.Navigator screenOptions={useScreenOptions('modal')}>
        <Stack.Screen name={AuthRoute.AUTH} component={AuthNavigator} options={{ headerShown: false }} />
        <Stack.Screen name={ModalRoute.TERMS_OF_USE} component={TermsOfUseModal} />
        <Stack.Screen name={ModalRoute.PRIVACY_POLICY} component={PrivacyPolicyModal} />
      </Stack.Navigator>
    </BackgroundImageContainer>
  );
}

/** The introduction, the registration and the login. The e-mail address is confirmed in `VerifyNavigator`. */
const AuthNavigator = () => (
  <Stack.Navigator screenOptions={useScreenOptions('screen')}>
    <Stack.Screen name={IntroRoute.INTRO} component={IntroPager} options={{ headerShown: false }} />
    <Stack.Screen name={AuthRoute.REGISTER} component={RegisterScreen} />
    <Stack.Screen name={AuthRoute.LOGIN} component={LoginScreen} />
    <Stack.Screen name={AuthRoute.FORGOT_PASSWORD} component={ForgotPasswordAuthScreen} />
  </Stack.Navigator>
);
