/*
 * Presents the state of the loyalty programme as a scrollable page. The programme hook supplies
 * the numbers and the refresh control, the card draws the numbers, and both the card's button and
 * the link below it open the same page with details.
 */
import { useTranslation } from 'react-i18next';
import { openAddress } from '#/platform/links';
import { Header } from '#/ui/Header';
import { Link } from '#/ui/Link';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { useLoyaltyProgram } from './loyaltyProgram';
import { RegisteredFilters } from './RegisteredFilters';

/** Shows how far the user is from earning a new purifier. */
export function LoyaltyProgramScreen() {
  const { t } = useTranslation();
  // Until data arrives, the hook yields a count of 0, a target of 8 and the programme's full
  // length, so the card can be drawn at once.
  const { count, target, remainingDays, isEligible, refreshControl } = useLoyaltyProgram();
  // The address is itself a translation, so it can differ between languages.
  const openDetails = () => void openAddress(t('air_puvra:filter_replacement:view_details_link'));
  return (
    <ScreenLayout headerConfig={backHeader} screenBehavior={{ type: 'scroll', refreshControl }}>
      <Header
        center
        headline={t('air_puvra:filter_replacement:6_year_loyalty_program')}
        paragraph={t('air_puvra:filter_replacement:loyalty_program_paragraph')}
      />
      <RegisteredFilters
        registeredFilterCount={count}
        targetFilterCount={target}
        remainingDays={remainingDays}
        isEligible={isEligible}
        onPress={openDetails}
      />
      <Link
        text={t('common:view_details')}
        onPress={openDetails}
        containerStyle={{ alignSelf: 'center', marginVertical: 24 }}
      />
    </ScreenLayout>
  );
}
