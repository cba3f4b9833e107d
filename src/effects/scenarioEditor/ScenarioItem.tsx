import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { convertMinuteToHours } from '#/core/time';
import type { ScenarioPhase } from '#/devices/effects/effectCommands';
import { CopyIcon, PaperBin } from '#/icons';
import { ListItem } from '#/ui/ListItem';
import { TimerPickerModal } from '#/ui/pickers/TimerPickerModal';
import { Swipeout } from '#/ui/Swipeout';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ModeStrip } from '../ModeStrip';
import { useAddPhase, useScenarioEvents } from './AirpuvraScenarioProvider';

/** One phase of a scenario. */
export function ScenarioItem({ phase }: { phase: ScenarioPhase }) {
  const { t } = useTranslation();
  const [styles, { white }] = useTheme(sheet);
  const [isPickerOpen, setIsPickerOpen] = useState(false);
  const { scenarioEvents, setScenarioEvents } = useScenarioEvents();
  const addPhase = useAddPhase();
  const { hours: hour, minutes: minute } = convertMinuteToHours(phase.duration);
  const change = (fields: Partial<ScenarioPhase>) =>
    setScenarioEvents(scenarioEvents.map((other) => (other === phase ? { ...phase, ...fields } : other)));

  return (
    <Swipeout
      containerStyle={styles.row}
      leftButtons={[
        {
          label: t('spoken:copy'),
          onPress: () => addPhase(phase),
          style: styles.copy,
          children: <CopyIcon iconColor={white} />,
        },
      ]}
      rightButtons={[
        {
          label: t('common:remove'),
          onPress: () => setScenarioEvents(scenarioEvents.filter((other) => other !== phase)),
          style: styles.remove,
          children: <PaperBin iconColor={white} />,
        },
      ]}
    >
      <View style={styles.card}>
        <ListItem
          label={t('scene:duration')}
          rightElement={`${phase.duration} min`}
          onPress={() => setIsPickerOpen(true)}
        />
        <ModeStrip chosen={phase.runningMode} onChoose={(runningMode) => change({ runningMode })} />
      </View>
      <TimerPickerModal
        showPicker={isPickerOpen}
        label={t('scene:duration')}
        initialValue={{ hour, minute }}
        handleBackdropPress={() => setIsPickerOpen(false)}
        onSave={(time) => change({ duration: time.hour * 60 + time.minute })}
      />
    </Swipeout>
  );
}

const sheet = createThemedStyles(({ card, red, size }) => ({
  row: { marginBottom: size.m, borderRadius: size.l },
  card: { borderRadius: size.l, overflow: 'hidden', backgroundColor: card },
  copy: { backgroundColor: '#8F8E98' },
  remove: { backgroundColor: red },
}));
