import type { MaterialTopTabBarProps } from '@react-navigation/material-top-tabs';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { ScrollView, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { cloudHealthCheck } from '#/communication/cloud/api/cloudHealthCheck';
import { useCloudTrouble } from '#/communication/cloud/api/useCloudTrouble';
import { introActions } from '#/core/account/introSlice';
import { AuthRoute } from '#/core/navigation/routes';
import { Button } from '#/ui/Button';
import { Indicator } from '#/ui/Indicator';
import { Paragraph } from '#/ui/Paragraph';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useActions } from '#/ui/useActions';
import { QuestionWithLink } from '../QuestionWithLink';
import { RegisterInfo } from './RegisterInfo';

export function IntroFooter({ navigation, state }: Pick<MaterialTopTabBarProps, 'navigation' | 'state'>) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const { bottom } = useSafeAreaInsets();
  const [setFinished] = useActions([introActions.finished]);
  const trouble = useCloudTrouble();
  useEffect(() => cloudHealthCheck.start(), []);

  const nextPage = state.routeNames[state.index + 1];
  const isLastPage = nextPage === undefined;
  const finishIntro = (route: string) => {
    setFinished(true);
    navigation.navigate(route);
  };

  return (
    <View style={[styles.footer, { paddingBottom: bottom }]}>
      {isLastPage && trouble === 'cloudIsDown' && (
        <Paragraph center accessibilityLiveRegion="polite" text={t('intro:try_again_later')} />
      )}
      <Button
        text={isLastPage ? t('login:signup') : t('common:next')}
        outline={!isLastPage}
        disabled={isLastPage && trouble !== undefined}
        onPress={() => (isLastPage ? finishIntro(AuthRoute.REGISTER) : navigation.navigate(nextPage))}
        containerStyle={styles.button}
      />
      <ScrollView style={styles.account} showsVerticalScrollIndicator={false}>
        {isLastPage && !trouble && (
          <>
            <QuestionWithLink
              question={t('login:existing_account')}
              link={t('login:login')}
              onPress={() => finishIntro(AuthRoute.LOGIN)}
            />
            <RegisterInfo />
          </>
        )}
      </ScrollView>
      <Indicator count={state.routeNames.length} activeIndex={state.index} style={styles.dots} />
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  footer: { paddingHorizontal: 20, gap: size.l },
  button: { minWidth: 200 },
  // Reserves space for the last page's texts on every page, so that the button above doesn't move.
  account: { flexGrow: 0, flexShrink: 1, minHeight: 108, maxHeight: 260 },
  dots: { paddingBottom: 20 },
}));
