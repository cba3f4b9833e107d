import { FlatList, View } from 'react-native';
import Toast from 'react-native-toast-message';
import { type TraceRecord, traceManager, useTraceStore } from '#/core/logging/traceLog';
import { PauseButton, PlayButton } from '#/icons';
import { CUSTOM_TOAST_VARIANTS } from '#/ui/alerts/toastVariants';
import { Button } from '#/ui/Button';
import { Divider } from '#/ui/Divider';
import { Label } from '#/ui/Label';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { SettingsFrame } from '../settings/SettingsFrame';

const { toggleTraceState, shareLog, cleanLogMonitor, deleteAllLogs } = traceManager;

/** Shows what the app has logged while recording was on. */
export function LogScreen() {
  const [styles] = useTheme(sheet);
  const traces = useTraceStore((store) => store.traces);
  return (
    <SettingsFrame
      headline="Logs"
      rightElement={<RecordControl />}
      screenBehavior={preDefinedScreenBehaviorCombinations.default}
    >
      <View style={styles.buttons}>
        <Button outline size="s" text="Share Logs" onPress={() => void shareLog()} />
        <Button outline size="s" text="Clear Monitor Logs" onPress={cleanLogMonitor} />
        <Button outline size="s" text="Delete All Logs" onPress={() => void deleteAllLogs()} />
      </View>
      <FlatList
        style={styles.list}
        data={traces}
        keyExtractor={(_, index) => String(index)}
        renderItem={({ item }) => <TraceRow trace={item} />}
        ItemSeparatorComponent={Divider}
      />
    </SettingsFrame>
  );
}

function RecordControl() {
  const [styles, { card, text }] = useTheme(sheet);
  const isRecording = useTraceStore((store) => store.isTraceEnabled);
  const Icon = isRecording ? PauseButton : PlayButton;
  return (
    <Touchable
      accessibilityLabel={isRecording ? 'Pause' : 'Record'}
      onPress={toggleTraceState}
      style={styles.record}
    >
      <Icon size={40} iconColor={text} backgroundColor={card} />
    </Touchable>
  );
}

function TraceRow({ trace: { tag, ts, title, data } }: { trace: TraceRecord }) {
  const [styles] = useTheme(sheet);
  const show = () =>
    Toast.show({ type: CUSTOM_TOAST_VARIANTS.INFO, text1: 'Data', text2: JSON.stringify(data) });
  return (
    <Touchable onPress={show} style={styles.trace}>
      <Label secondary text={`TAG: ${tag} --- TS: ${ts}`} style={styles.tag} />
      <Label text={`TITLE: ${title}`} style={styles.traceTitle} />
    </Touchable>
  );
}

const sheet = createThemedStyles(({ accent, size }) => ({
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: size.m, marginBottom: size.l },
  list: { flex: 1 },
  record: { borderRadius: 20 },
  trace: { paddingVertical: size.m },
  tag: { color: accent },
  traceTitle: { fontSize: 12 },
}));
