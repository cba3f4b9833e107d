/*
 * Shows a coloured box for the current fault or warning of a vacuum, with a button to dismiss it.
 * The box gets the reported codes as props and the device from the vacuum context, and a press
 * hands the code to the matching modal. Its only state is the problem that was dismissed, which is
 * compared with the current one at each rendering.
 */
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { getFaultCode, getWarningCode } from '#/control/appliances/vacuumFaults';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { UtilClose } from '#/icons';
import { Label } from '#/ui/Label';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useVacuum } from './vacuumContext';

/**
 * Declares the parameters of both modals next to the code that opens them, so `navigate` can check
 * them.
 */
declare module '#/core/navigation/navigation' {
  interface ScreenParams {
    /**
     * Includes the device, because the modal for faults sends commands to it.
     */
    [ModalRoute.ERROR]: { error: string; localDeviceId: string };
    [ModalRoute.WARNING]: { warning: string };
  }
}

interface ErrorWarningBoxProps {
  /** The code that the vacuum reports. */
  error?: string;
  /**
   * Ignored as long as there is an error.
   */
  warning?: string;
}

/** Shows a fault or warning, which a press explains. A closed box stays hidden until the fault or warning changes. */
export function ErrorWarningBox({ error, warning }: ErrorWarningBoxProps) {
  const { t } = useTranslation();
  // The theme's colour `error` is renamed, since it would clash with the prop of that name.
  const [styles, { white, error: red, primary, button }] = useTheme(sheet);
  const { localDeviceId } = useVacuum();
  const problem = error ?? warning;
  const [closed, setClosed] = useState<string>();
  // Forgets the dismissal on a change, including when the problem disappears. A fault that is
  // closed, goes away and then returns is therefore shown again.
  useEffect(() => setClosed(undefined), [problem]);
  // This return must stay below the hooks, because React needs them to run in the same order at
  // each rendering.
  if (problem === undefined || problem === closed) return null;

  const [backgroundColor, color] = error ? [red, white] : [primary, button.text];
  const text = error
    ? t(`vacuum:error:${getFaultCode(error)}:summary`)
    : t(`vacuum:warning:${getWarningCode(problem)}:summary`);
  // Passes on the code as reported, not the mapped one, since the modals do the mapping
  // themselves.
  const explain = () =>
    error
      ? navigate(ModalRoute.ERROR, { error, localDeviceId })
      : navigate(ModalRoute.WARNING, { warning: problem });
  return (
    <View>
      <Touchable accessibilityLabel={text} onPress={explain} style={[styles.box, { backgroundColor }]}>
        <Label text={text} style={[styles.text, { color }]} />
      </Touchable>
      <Touchable
        accessibilityLabel={t('common:close')}
        onPress={() => setClosed(problem)}
        reach={8}
        style={styles.close}
      >
        <UtilClose iconColor={color} backgroundColor={backgroundColor} />
      </Touchable>
    </View>
  );
}

/**
 * The close button lies on top of the box as its sibling, so pressing it doesn't also open the
 * explanation. The box's wide horizontal padding keeps the text away from it.
 */
const sheet = createThemedStyles(({ size }) => ({
  box: {
    minHeight: 4 * size.xl,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 2 * size.xxl,
    borderRadius: size.borderRadiusSecondary,
  },
  text: { textAlign: 'center' },
  close: { position: 'absolute', top: size.m, right: size.m },
}));
