/*
 * Shows a form with validation, from its inputs to the values it submits. `AppForm` gets the
 * initial values and the schema, and the fields refer to their values by `name`. The input for the
 * PIN has a fixed value and error instead, and isn't part of the schema.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { z } from 'zod';
import { AppForm } from '../../forms/AppForm';
import { AppFormInput } from '../../forms/AppFormInput';
import { AppHeaderRemoveButton } from '../../forms/AppHeaderRemoveButton';
import { AppSubmitButton } from '../../forms/AppSubmitButton';
import { PlainInput } from '../../forms/PlainInput';
import { Input } from '../../Input';
import { Paragraph } from '../../Paragraph';

export function Forms() {
  const { t } = useTranslation();
  // The submitted values as JSON, shown below the buttons. Empty until the first submit.
  const [sent, setSent] = useState('');
  // The keys must match the initial values and the names of the fields. Spaces around a name are
  // cut before its length is checked, but they count in a password. The initial password has 0 of
  // the 8 characters needed, so the form starts out invalid.
  const schema = z.object({
    name: z.string('Every room needs a name').trim().max(20, 'At most 20 letters'),
    password: z.string('The password is missing').min(8, 'At least 8 characters'),
  });
  return (
    <AppForm
      initialValues={{ name: '', password: '' }}
      validationSchema={schema}
      validateOnMount
      onSubmit={(values) => setSent(JSON.stringify(values))}
    >
      <View style={{ gap: 16 }}>
        <AppFormInput name="name" label="Name" placeholder="Living room" />
        <PlainInput name="password" label="Password" placeholder="Password" secureTextEntry submitOnEnter />
        <Input value="" placeholder="PIN" center touched errors="Wrong PIN" keyboardType="number-pad" />
        <AppSubmitButton text={t('common:save')} disableWhenInvalid />
        <AppHeaderRemoveButton
          name="name"
          text={t('common:remove')}
          size="s"
          confirmationMessage={t('scene:confirm_text')}
        />
        <Paragraph text={sent} />
      </View>
    </AppForm>
  );
}
