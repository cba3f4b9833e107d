import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { ENJOY, getColorFilters } from '#/animations';
import { AnimationView } from '#/animations/AnimationView';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { accountActions, resendConfirmationEmailSignal } from '#/core/account/accountSlice';
import { dispatch } from '#/core/store/storeAccess';
import { useAlert } from '#/ui/alerts/AlertProvider';
import { Button } from '#/ui/Button';
import { Header } from '#/ui/Header';
import type { HeaderConfig } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useUserTask } from '#/ui/useUserTask';
import { logOutLocally } from '../profile/handleLogout';
import { rememberAccount } from '../profile/rememberAccount';
import { TextLink } from '../TextLink';

const logoutHeader: HeaderConfig = {
  variant: 'leftElementOnly',
  element: { type: 'standard', iconName: 'arrow', pressHandler: logOutLocally },
};

/** Shown until the user has opened the link in the confirmation e-mail. After that, the app continues automatically. */
export function EmailVerificationScreen() {
  const { t } = useTranslation();
  const [styles, colors] = useTheme(sheet);
  const { sendMail, isSending } = useConfirmationMail();
  const { checkConfirmation, isChecking } = useConfirmation();
  return (
    <ModalLayout headerConfig={logoutHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header center headline={t('congratulation:headline')} paragraph={t('congratulation:paragraph')} />
      <Paragraph center text={t('congratulation:description')} />
      <View style={styles.picture}>
        <AnimationView
          source={ENJOY}
          colorFilters={getColorFilters('ENJOY', colors)}
          style={styles.animation}
        />
      </View>
      <View style={styles.actions}>
        <Button
          text={t('congratulation:cta')}
          loading={isSending || isChecking}
          onPress={() => checkConfirmation()}
        />
        <TextLink text={t('congratulation:ctaResend')} onPress={sendMail} />
      </View>
    </ModalLayout>
  );
}

/** Returns a function that checks whether the user has confirmed the address. If so, the app closes this screen. */
function useConfirmation() {
  const { t } = useTranslation();
  const { show } = useAlert();
  const { profileGet } = useApi();
  const { run, isBusy } = useUserTask(async () => {
    const isSameAccount = rememberAccount();
    const profile = await profileGet();
    if (!profile || !isSameAccount()) return; // refused with an alert, or logged out in the meantime
    if (profile.isConfirmedEmail) dispatch(accountActions.updateProfile(profile));
    else {
      const { email } = profile;
      show({ title: t('congratulation:overline'), message: t('congratulation:not_confirmed', { email }) });
    }
  });
  return { checkConfirmation: run, isChecking: isBusy };
}

function useConfirmationMail() {
  const { t } = useTranslation();
  const { show } = useAlert();
  const { profileRequestConfirmationEmail } = useApi();
  const { run, isBusy } = useUserTask(async () => {
    const answer = await profileRequestConfirmationEmail();
    // If the cloud has refused, the answer is undefined, and the user has already seen an alert.
    if (answer !== undefined) {
      show({ title: t('congratulation:overline'), message: t('congratulation:description') });
    }
    // Despite its name, this signal only fetches the profile. The address may already have been confirmed.
    dispatch(resendConfirmationEmailSignal());
  });
  return { sendMail: run, isSending: isBusy };
}

const sheet = createThemedStyles(({ size }) => ({
  picture: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', paddingVertical: size.l },
  animation: { width: 250, height: 250 },
  actions: { alignItems: 'center', gap: size.l },
}));
