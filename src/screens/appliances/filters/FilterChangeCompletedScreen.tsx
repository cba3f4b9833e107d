/*
 * Ends the filter change: loads the state of the loyalty program and shows it in a `FilterModal`,
 * from which the user can only leave the whole flow.
 */
import { StackActions, useNavigation } from '@react-navigation/native';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { FilterModal } from './FilterModal';
import { useLoyaltyProgram } from './loyaltyProgram';
import { RegisteredFilters } from './RegisteredFilters';

/** Shows the user's progress in the loyalty programme, including the new filter. */
export function FilterChangeCompletedScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const program = useLoyaltyProgram();
  const { count, target, remainingDays, remainingFilters, validUntil, refreshControl } = program;
  // Runs once, after the first render, to fetch figures that include the new filter. React takes
  // what an effect returns as its cleanup, so `onRefresh` must return nothing or a function.
  useEffect(refreshControl.onRefresh, []);
  // Going back one step would reopen the previous step of the change, so both buttons return to
  // the first screen of the stack.
  const finish = () => navigation.dispatch(StackActions.popToTop());
  return (
    <FilterModal
      overline={t('air_puvra:filter_replacement:overline')}
      headline={t('air_puvra:filter_replacement:filter_registration_completed')}
      paragraph={t('air_puvra:filter_replacement:filter_registration_completed_paragraph', {
        remaining_filters: remainingFilters,
        remaining_days: remainingDays,
      })}
      onClose={finish}
      button={{ text: t('common:keyboard_done'), onPress: finish }}
      hasHelp={false}
      refreshControl={refreshControl}
    >
      <RegisteredFilters
        registeredFilterCount={count}
        targetFilterCount={target}
        {...{ validUntil, remainingDays }}
      />
    </FilterModal>
  );
}
