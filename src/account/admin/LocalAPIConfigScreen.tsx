import { type NavigationProp, type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { View } from 'react-native';
import { appAsyncStorage } from '#/core/appStorage';
import { LOCAL_API_ADRESS_KEY, LOCAL_API_MQTT_PORT_KEY, LOCAL_API_PORT_KEY } from '#/core/environment';
import type { AppScreens } from '#/core/navigation/navigation';
import type { AdminRoute } from '#/core/navigation/routes';
import { AppForm } from '#/ui/forms/AppForm';
import { AppFormInput } from '#/ui/forms/AppFormInput';
import { AppSubmitButton } from '#/ui/forms/AppSubmitButton';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useUserTask } from '#/ui/useUserTask';

/** The typed address and ports of a developer's machine that replaces the cloud. */
type LocalApi = Record<'ipAdress' | 'mqttPort' | 'port', string>;

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    LocalApiConfig: LocalApi;
  }
}

export function LocalAPIConfigScreen() {
  const [styles] = useTheme(sheet);
  const { goBack } = useNavigation<NavigationProp<AppScreens>>();
  const { params } = useRoute<RouteProp<AppScreens, typeof AdminRoute.LOCAL_API_CONFIG>>();

  const { run: save } = useUserTask(async ({ ipAdress, mqttPort, port }: LocalApi) => {
    await appAsyncStorage.setItem(LOCAL_API_ADRESS_KEY, ipAdress);
    await appAsyncStorage.setItem(LOCAL_API_MQTT_PORT_KEY, mqttPort);
    await appAsyncStorage.setItem(LOCAL_API_PORT_KEY, port);
    goBack();
  });

  return (
    <ModalLayout headerConfig={backHeader} screenBehavior={preDefinedScreenBehaviorCombinations.inputOnly}>
      <AppForm initialValues={params} onSubmit={save}>
        <View style={styles.fields}>
          <AppFormInput name="ipAdress" label="IP Adress" autoComplete="off" />
          <AppFormInput name="mqttPort" label="Mqtt Port" autoComplete="off" />
          <AppFormInput name="port" label="API Port" autoComplete="off" />
        </View>
        <AppSubmitButton size="s" text="save" />
      </AppForm>
    </ModalLayout>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  fields: { gap: size.l, marginTop: 5, marginBottom: 27 },
}));
