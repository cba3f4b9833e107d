import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { TextInput } from 'react-native';
import { useApi } from '#/communication/cloud/api/ApiProvider';
import { accountActions, getProfile } from '#/core/account/accountSlice';
import type { AppScreens } from '#/core/navigation/navigation';
import { dispatch, getState } from '#/core/store/storeAccess';
import { announceOutcome } from '#/ui/announceOutcome';
import { AppForm } from '#/ui/forms/AppForm';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { useUserTask } from '#/ui/useUserTask';
import { FirstNameInput, LastNameInput } from '../signIn/accountInputs';
import { ProfileFrame } from './ProfileFrame';
import { profileSchema } from './profileFields';
import { rememberAccount } from './rememberAccount';

interface Names {
  firstName?: string;
  lastName?: string;
}

export function EditProfileScreen() {
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const { profileEdit } = useApi();
  const lastNameInput = useRef<TextInput>(null);
  const [initialValues] = useState((): Names => {
    const { firstName, lastName } = getProfile(getState());
    return { firstName, lastName };
  });

  const { run: save, isBusy } = useUserTask(async (names: Names) => {
    const isSameAccount = rememberAccount();
    const profile = await profileEdit(names);
    if (!profile || !isSameAccount()) return; // refused with an alert, or logged out in the meantime
    dispatch(accountActions.updateProfile(profile));
    announceOutcome('saved');
    if (navigation.isFocused()) navigation.goBack();
  });

  return (
    <ProfileFrame headline={t('profile:edit')}>
      <AppForm initialValues={initialValues} validationSchema={profileSchema} onSubmit={save}>
        <FirstNameInput
          placeholder={t('profile:first_name')}
          onSubmitEditing={() => lastNameInput.current?.focus()}
        />
        <LastNameInput forwardRef={lastNameInput} placeholder={t('profile:last_name')} submitOnEnter />
        <AppSubmitButton text={t('common:save')} disableWhenInvalid isSubmitting={isBusy} />
      </AppForm>
    </ProfileFrame>
  );
}
