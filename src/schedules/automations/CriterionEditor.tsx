import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import { numberName } from '#/core/duplicateNames';
import type { AppScreens } from '#/core/navigation/navigation';
import type { AutomationCriterion } from '#/devices/schedules/automation';
import { formatTime } from '#/i18n/dates';
import { Button } from '#/ui/Button';
import { CheckItem } from '#/ui/CheckItem';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { DayOfWeek } from '../form/DayOfWeek';
import type { TaskEditLocation, TaskEditParams } from '../taskEditor/taskEdit';
import { buildAutomationDevices } from './buildAutomationDevices';
import {
  buildCriteria,
  type CriterionType,
  CriterionTypes,
  type CriterionValues,
  findTimeZone,
  hasDefaultPosition,
  isComplete,
  readCriterion,
  type TimeFormat,
} from './criteria';
import { DeviceSections } from './DeviceSections';
import { PartEditor } from './PartEditor';
import { TimeRow } from './TimeRow';
import { useAutomationState } from './useAutomationState';
import { usePosition } from './usePosition';

/** The differences between the editors for triggers and conditions. */
export interface CriterionKind<Times> {
  /** The editor's name in the log. */
  tag: string;
  location: TaskEditLocation;
  /** The group of texts under "automation", such as "triggers". */
  texts: string;
  headline: string;
  saveText: string;
  /** The text key of the default name, to which a number is added. */
  defaultNameKey: string;
  format: TimeFormat<Times>;
  /** The text keys for each time: the label of its row, and the title of its time picker. */
  times: readonly { label: string; pickerLabel: string }[];
}

interface CriterionEditorProps<Times> {
  kind: CriterionKind<Times>;
  params: TaskEditParams;
  criterion?: AutomationCriterion<Times>;
  /** The automation's existing triggers or conditions, used to number a new one that has no name. */
  others?: readonly { name: string }[];
  takenDevices?: readonly string[];
  /** Called after the screen has closed, once for each trigger or condition to store. */
  onSubmit(criterion: AutomationCriterion<Times>): void;
  onRemove?(): void;
}

/** The editor for a trigger or condition, which is a time, sunrise or sunset, or the state of some devices. */
export function CriterionEditor<Times>(props: CriterionEditorProps<Times>) {
  const { kind, params, criterion, others = [], takenDevices, onSubmit, onRemove } = props;
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const presets = useConfigColorsAndTemperatures();
  const state = useAutomationState(kind.location, params);
  const [values, setValues] = useState(() => readCriterion(criterion, kind.format));
  const change = (part: Partial<CriterionValues>) => setValues((before) => ({ ...before, ...part }));
  // The position for sunrise and sunset is replaced only if it is the default, or if the user selects the type again.
  // Otherwise, renaming a trigger while travelling would change when it fires.
  const [replacesPosition, setReplacesPosition] = useState(() => hasDefaultPosition(values));
  usePosition(values.type === CriterionTypes.SUN && replacesPosition, kind.tag, change);

  const save = () => {
    if (!navigation.isFocused()) return;
    navigation.goBack();
    const name = values.name || numberName(others, t(kind.defaultNameKey), others.length + 1);
    const devices = buildAutomationDevices(kind.location, state, presets);
    const timeZone = findTimeZone(criterion, values, kind.format);
    for (const built of buildCriteria({ ...values, name }, devices, timeZone, kind.format)) onSubmit(built);
  };

  return (
    <PartEditor
      texts={kind.texts}
      headline={t(kind.headline)}
      name={values.name}
      onChangeName={(name) => change({ name })}
      nameReturnKey="next"
      onRemove={onRemove}
      saveText={t(kind.saveText)}
      isComplete={isComplete(values, { hasDevices: state.entityState.selectedDevices.length > 0 })}
      onSave={save}
    >
      <TypeChoice
        type={values.type}
        onChange={(type) => {
          setReplacesPosition(true);
          change({ type });
        }}
      />
      {values.type === CriterionTypes.TIMER && (
        <>
          <DayOfWeek days={values.timerDays} onChange={(timerDays) => change({ timerDays })} />
          {kind.times.map(({ label, pickerLabel }, index) => {
            const clock = values.clocks[index] ?? { hour: 0, minute: 0 };
            return (
              <TimeRow
                key={label}
                label={t(label)}
                pickerLabel={t(pickerLabel)}
                text={formatTime(clock.hour, clock.minute)}
                value={clock}
                onChange={(next) =>
                  change({ clocks: values.clocks.map((other, place) => (place === index ? next : other)) })
                }
              />
            );
          })}
        </>
      )}
      {values.type === CriterionTypes.SUN && (
        <SunFields values={values} onChange={change} hasDelay={kind.format.hasDelay} />
      )}
      {values.type === CriterionTypes.DEVICE && (
        <DeviceSections
          location={kind.location}
          texts={kind.texts}
          state={state}
          takenDevices={takenDevices}
        />
      )}
    </PartEditor>
  );
}

interface TypeChoiceProps {
  type?: CriterionType;
  onChange(type?: CriterionType): void;
}

function TypeChoice({ type, onChange }: TypeChoiceProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.types}>
      <Label secondary text={t('automation:triggers:types')} />
      <View style={styles.chips}>
        {Object.values(CriterionTypes).map((each) => (
          <Button
            key={each}
            size="new"
            text={t(`automation:triggers:${each}`)}
            isActive={each === type}
            onPress={() => onChange(each === type ? undefined : each)}
          />
        ))}
      </View>
    </View>
  );
}

interface SunFieldsProps {
  values: CriterionValues;
  onChange(part: Partial<CriterionValues>): void;
  hasDelay: boolean;
}

function SunFields({ values, onChange, hasDelay }: SunFieldsProps) {
  const { sunDays, delay, shift, event } = values;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const delayText = t('automation:triggers:delay');
  const check = (label: string, value: boolean, onPress: () => void) => (
    <CheckItem label={t(`automation:triggers:${label}`)} value={value} onPress={onPress} />
  );
  const checkShift = (each: 'after' | 'before') =>
    check(each, shift === each, () => onChange({ shift: shift === each ? undefined : each }));
  const checkEvent = (each: 'sunSet' | 'sunRise') =>
    check(each.toLowerCase(), event === each, () => onChange({ event: event === each ? undefined : each }));
  return (
    <>
      <DayOfWeek days={sunDays} onChange={(days) => onChange({ sunDays: days })} />
      {hasDelay && (
        <TimeRow
          label={delayText}
          pickerLabel={delayText}
          text={`${delay} min`}
          value={{ hour: Math.floor(delay / 60), minute: delay % 60 }}
          onChange={({ hour, minute }) => onChange({ delay: hour * 60 + minute })}
        />
      )}
      <View style={styles.checks}>
        <View style={styles.check}>{checkShift('after')}</View>
        <View style={styles.check}>{checkShift('before')}</View>
      </View>
      {/* Sunset and sunrise are below each other, because some languages have long words for them. */}
      <View style={styles.events}>
        {checkEvent('sunSet')}
        {checkEvent('sunRise')}
      </View>
    </>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  types: { gap: size.m },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: size.m },
  checks: { flexDirection: 'row', gap: size.m },
  check: { flex: 1 },
  events: { gap: size.m },
}));
