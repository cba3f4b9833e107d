import { type RouteProp, useRoute } from '@react-navigation/native';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { AppScreens } from '#/core/navigation/navigation';
import type { DeviceSettingsRoute } from '#/core/navigation/routes';
import type { DeviceRecord } from '#/devices/devicesSlice';
import { CheckIcon } from '#/icons';
import { Header } from '#/ui/Header';
import { ListItem } from '#/ui/ListItem';
import { backHeader } from '#/ui/layouts/headerConfig';
import { ScreenLayout } from '#/ui/layouts/ScreenLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { powerOnChoices, usePowerOnBehavior } from './powerOnBehavior';

declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    [DeviceSettingsRoute.POWER_ON_BEHAVIOR]: { entity: DeviceRecord };
  }
}

/** A choice is marked when the lamp has confirmed it. */
export function PowerOnBehaviorSelectionScreen() {
  const { entity } = useRoute<RouteProp<AppScreens, typeof DeviceSettingsRoute.POWER_ON_BEHAVIOR>>().params;
  const { t } = useTranslation();
  const [styles, { button }] = useTheme(sheet);
  const [value, setValue] = usePowerOnBehavior(entity.localDeviceId);
  return (
    <ScreenLayout headerConfig={backHeader} screenBehavior={preDefinedScreenBehaviorCombinations.scroll}>
      <Header
        overline={entity.name}
        headline={t('device:power_on:headline')}
        paragraph={t('device:power_on:paragraph', { device_name: entity.name })}
      />
      <View style={styles.choices}>
        {powerOnChoices.map((choice) => {
          const isChosen = choice.value === value;
          return (
            <ListItem
              key={choice.value}
              label={t(choice.label)}
              subLabel={t(choice.info)}
              subLabelNumberOfLines={2}
              selected={isChosen}
              style={isChosen && styles.chosen}
              labelStyle={isChosen && styles.chosenText}
              subLabelStyle={isChosen && styles.chosenText}
              rightElement={isChosen && <CheckIcon size={24} iconColor={button.text} />}
              onPress={() => void setValue(choice.value)}
            />
          );
        })}
      </View>
    </ScreenLayout>
  );
}

const sheet = createThemedStyles(({ button, primary, size }) => ({
  choices: { gap: size.s },
  chosen: { backgroundColor: primary },
  chosenText: { color: button.text },
}));
