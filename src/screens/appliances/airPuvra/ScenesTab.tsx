import type { ReactElement } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useSelector } from 'react-redux';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { hasScreen } from '#/core/navigation/screenNames';
import { airPuvraVendorScenarioIds } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { getEffects } from '#/devices/effects/effectsSlice';
import { AddIcon } from '#/icons';
import { Box } from '#/ui/Box';
import { Label } from '#/ui/Label';
import { RowCard } from '#/ui/RowCard';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';

interface ScenesTabProps {
  row(scenario: Effect, isLast: boolean): ReactElement;
}

const isBuiltIn = ({ id }: Effect) => airPuvraVendorScenarioIds.includes(id);

export function ScenesTab({ row }: ScenesTabProps) {
  const { t } = useTranslation();
  const [styles, { text }] = useTheme(sheet);
  const scenarios = useSelector(getEffects).filter((effect) => effect.air_purifier);
  const own = scenarios.filter((scenario) => !isBuiltIn(scenario));
  const list = (shown: Effect[]) =>
    shown.length > 0 && (
      <Box style={styles.card}>
        {shown.map((scenario, index) => row(scenario, index === shown.length - 1))}
      </Box>
    );
  return (
    <View style={styles.column}>
      <Label small text={t('scene:own_scenes')} />
      {hasScreen(ModalRoute.ADD_AIR_PUVRA_SCENE) && (
        <RowCard
          rows={[
            {
              label: t('scene:add_scene'),
              rightElement: <AddIcon iconColor={text} />,
              onPress: () => navigate(ModalRoute.ADD_AIR_PUVRA_SCENE),
            },
          ]}
        />
      )}
      {list(own)}
      <Label small text={t('scene:standard_scenes')} />
      {list(scenarios.filter(isBuiltIn))}
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  column: { gap: size.m, marginBottom: size.l },
  card: { flexDirection: 'column', padding: 0 },
}));
