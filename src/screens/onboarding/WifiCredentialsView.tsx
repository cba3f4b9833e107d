import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type TextInput, View } from 'react-native';
import { z } from 'zod';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { dispatch, getState } from '#/core/store/storeAccess';
import { getPassword, wifiActions } from '#/devices/wifiSlice';
import { AppForm } from '#/ui/forms/AppForm';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { useFormContext } from '#/ui/forms/formContext';
import { PlainInput } from '#/ui/forms/PlainInput';
import { ListItem } from '#/ui/ListItem';
import { ListItemSecondary } from '#/ui/ListItemSecondary';
import { Toggle } from '#/ui/Toggle';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ManualSSIDEnterView } from './ManualSSIDEnterView';
import { getNetworkChoices } from './networkChoices';
import { StepLayout } from './StepLayout';
import type { StepProps } from './StepProps';

const MIN_LENGTH = 8;
const MAX_LENGTH = 63;
/** Enough lines for the longest network name. A router's two networks often differ only at the end of their names. */
const NAME_LINES = 4;

export function WifiCredentialsView({ context, send }: StepProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const [isRemembered, setIsRemembered] = useState(() => getPassword(getState()) !== '');
  const passwordInput = useRef<TextInput>(null);
  const flip = () => setIsRemembered(!isRemembered);
  const schema = z.object({
    ssid: z.string(t('pairing:credentials_ssid:required')),
    password: z
      .string(t('pairing:credentials_password:required'))
      .min(MIN_LENGTH, t('pairing:credentials_password:min', { min: MIN_LENGTH }))
      .max(MAX_LENGTH, t('pairing:credentials_password:max', { max: MAX_LENGTH })),
  });

  function handleSendCredentials({ ssid, password }: z.infer<typeof schema>): void {
    send({ type: 'ENTER_SSID', data: ssid });
    send({ type: 'ENTER_PASSWORD', data: password });
    // If the user doesn't save the password, the old one is deleted, so that it isn't suggested for this network.
    dispatch(wifiActions.setWifiCredentials({ ssid, password: isRemembered ? password : '' }));
    send({ type: 'SUBMIT' });
  }

  return (
    <StepLayout headline={t('pairing:subtitle')} paragraph={t('pairing:credentials_instruction')}>
      <AppForm
        initialValues={{ ssid: context.ssid, password: context.password }}
        validationSchema={schema}
        onSubmit={handleSendCredentials}
      >
        <View style={styles.fields}>
          <NetworkField context={context} send={send} onNext={() => passwordInput.current?.focus()} />
          <PlainInput
            name="password"
            forwardRef={passwordInput}
            placeholder={t('pairing:credentials_password:title')}
            secureTextEntry
            autoComplete="new-password" // otherwise, browsers fill in the account's password
            maxLength={MAX_LENGTH}
            submitOnEnter
          />
          <ListItem
            label={t('pairing:credentials_save')}
            onPress={flip}
            control={<Toggle value={isRemembered} onChange={flip} />}
          />
        </View>
        <AppSubmitButton text={t('onboarding:connect_device')} disableWhenInvalid />
      </AppForm>
    </StepLayout>
  );
}

/** Lets the user pick one of the networks that the device has found, or type the name if there are none. */
function NetworkField({ context, send, onNext }: Pick<StepProps, 'context' | 'send'> & { onNext(): void }) {
  const { t } = useTranslation();
  const { values, setFieldValue } = useFormContext();
  const label = t('pairing:credentials_ssid:title');
  if (context.networks.length === 0)
    return (
      <PlainInput
        name="ssid"
        placeholder={label}
        autoComplete="off"
        textContentType="none"
        onSubmitEditing={onNext}
      />
    );

  const handleSsidChange = (ssid: string) => {
    send({ type: 'ENTER_SSID', data: ssid });
    setFieldValue('ssid', ssid);
    setFieldValue('password', ''); // it belonged to another network
  };
  const openList = () =>
    navigate(ModalRoute.LIST, {
      header: {
        center: true,
        overline: t('onboarding:title'),
        headline: t('onboarding:select_wifi'),
        paragraph: t('onboarding:select_wifi_paragraph'),
      },
      list: getNetworkChoices(context).map(({ ssid }) => ({
        label: ssid,
        labelNumberOfLines: NAME_LINES,
        active: ssid === context.ssid,
        onPress: () => handleSsidChange(ssid),
      })),
      renderBottomEl: () => <ManualSSIDEnterView handleSsidChange={handleSsidChange} />,
    });
  return (
    <ListItem
      label={label}
      onPress={openList}
      rightElement={<ListItemSecondary text={String(values.ssid ?? '')} numberOfLines={NAME_LINES} />}
    />
  );
}

const sheet = createThemedStyles(({ size }) => ({
  fields: { gap: size.l },
}));
