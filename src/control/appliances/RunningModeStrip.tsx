/*
 * Draws a row of equally wide mode buttons and highlights the one that matches the given state. It
 * keeps no state of its own: getActiveChoice finds the highlighted entry, getAdditionalFields
 * decides whether a button can be pressed and what is sent along, and the setter for the choice's
 * property receives both.
 */
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { DeviceMessage } from '#/communication/messages/deviceMessage';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import {
  getActiveChoice,
  getAdditionalFields,
  type RunningModeChoice,
  type RunningState,
  runningModeChoices,
} from './runningModeChoices';

type Setter = (value: number, additional?: DeviceMessage) => unknown;

interface RunningModeStripProps {
  state: RunningState;
  setters: Record<RunningModeChoice['property'], Setter>;
  /** Groups highlight their mode less strongly than single purifiers. */
  isGroup?: boolean;
  height?: number;
}

/** Each button also switches on a purifier that is off. */
export function RunningModeStrip({ state, setters, isGroup = false, height = 40 }: RunningModeStripProps) {
  const { t } = useTranslation();
  const [styles, colors] = useTheme(sheet);
  // This has to be the same object as in runningModeChoices, since indexOf and the comparisons
  // below go by identity.
  const active = getActiveChoice(state);
  // With -2, neither index nor index + 1 can match when nothing is active, so the dividers stay.
  const activeIndex = active ? runningModeChoices.indexOf(active) : -2;
  const activeColors = isGroup
    ? { backgroundColor: colors.brightness, iconColor: colors.text }
    : { backgroundColor: colors.primary, iconColor: colors.button.text };

  return (
    <View style={[styles.strip, { height }, state.status !== DevicePowerStatus.ON && styles.off]}>
      {runningModeChoices.map((choice, index) => {
        const { key, property, value, runningMode, Icon } = choice;
        // Without these fields the mode can't be set now, and the button is disabled. An empty
        // object still allows the press.
        const additional = getAdditionalFields(choice, state);
        const { backgroundColor, iconColor } =
          choice === active ? activeColors : { backgroundColor: colors.card, iconColor: colors.tab.inactive };
        const isLast = index === runningModeChoices.length - 1;
        // Each divider sits at the right edge of its button. If button 2 is active, buttons 1 and
        // 2 lose theirs, so no line touches the highlight. Groups keep all of them.
        const isNextToActive = !isGroup && (index === activeIndex || index + 1 === activeIndex);
        return (
          <Touchable
            key={key}
            accessibilityLabel={t(`air_puvra:running_modes:${runningMode}`)}
            selected={choice === active}
            style={[styles.choice, { backgroundColor }]}
            disabled={!additional}
            onPress={() => additional && void setters[property](value, additional)}
          >
            <Icon iconColor={iconColor} size={24} />
            {!isLast && !isNextToActive && <View style={styles.line} />}
          </Touchable>
        );
      })}
    </View>
  );
}

const sheet = createThemedStyles(({ brightness }) => ({
  strip: { flexDirection: 'row' },
  off: { opacity: 0.5 },
  choice: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  line: { position: 'absolute', top: 0, bottom: 0, right: 0, width: 1, backgroundColor: brightness },
}));
