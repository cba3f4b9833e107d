/*
 * Lets the user choose a moment in one of three ways: by clock time on certain days, by sunrise or
 * sunset, or by devices. `readMoment` turns a record into plain form values when the editor opens,
 * and on save `buildMoments` turns the values and the device selection back into records. The
 * `kind` supplies texts, time format and time rows, so the same form can serve different records.
 * `TypeChoice` and `SunFields` keep no values themselves and report each change to `MomentEditor`.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { useConfigColorsAndTemperatures } from '#/control/lamps/useConfigColorsAndTemperatures';
import { numberName } from '#/core/duplicateNames';
import type { AppScreens } from '#/core/navigation/navigation';
import type { AutomationMoment } from '#/devices/schedules/automation';
import { formatTime } from '#/i18n/dates';
import { Button } from '#/ui/Button';
import { CheckItem } from '#/ui/CheckItem';
import { Label } from '#/ui/Label';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { DayOfWeek } from '../form/DayOfWeek';
import type { TaskEditLocation, TaskEditParams } from '../taskEditor/taskEdit';
import { buildAutomationDevices } from './buildAutomationDevices';
import { DeviceSections } from './DeviceSections';
import {
  buildMoments,
  findTimeZone,
  isComplete,
  isWithoutPlace,
  type MomentType,
  MomentTypes,
  type MomentValues,
  readMoment,
  type TimeFormat,
} from './moments';
import { PartEditor } from './PartEditor';
import { TimeRow } from './TimeRow';
import { useAutomationState } from './useAutomationState';
import { usePosition } from './usePosition';

/** In what the editors of triggers and conditions differ. */
export interface MomentKind<Times> {
  /** Names the editor in the log. */
  tag: string;
  location: TaskEditLocation;
  /** Under "automation": where the editor's texts stand. */
  texts: string;
  /**
   * This text, like `saveText`, `usualName` and the labels in `times`, is a translation key that
   * the editor passes through `t`.
   */
  headline: string;
  saveText: string;
  /** What one without a name is called, before its number. */
  usualName: string;
  /**
   * The same format is used for reading a record, finding its time zone and building the new
   * records, so both directions have to agree with it.
   */
  format: TimeFormat<Times>;
  /** The rows of its times, and what stands above their wheels. */
  times: readonly { label: string; pickerLabel: string }[];
}

interface MomentEditorProps<Times> {
  kind: MomentKind<Times>;
  params: TaskEditParams;
  moment?: AutomationMoment<Times>;
  /** Those of the automation so far; a new one without a name is numbered after them. */
  others?: readonly { name: string }[];
  takenDevices?: readonly string[];
  /** Called when the screen has closed, once for each record. */
  onSubmit(moment: AutomationMoment<Times>): void;
  onRemove?(): void;
}

/** Says at what time, by what sun or with which devices something happens or may happen. */
export function MomentEditor<Times>(props: MomentEditorProps<Times>) {
  const { kind, params, moment, others = [], takenDevices, onSubmit, onRemove } = props;
  const { t } = useTranslation();
  const navigation = useNavigation<NavigationProp<AppScreens>>();
  const presets = useConfigColorsAndTemperatures();
  // Called whatever the type is, so the device selection outlives a switch to another type and
  // back.
  const state = useAutomationState(kind.location, params);
  const [values, setValues] = useState(() => readMoment(moment, kind.format));
  // Merges into the latest values and not into those of the render that created the function. A
  // position that arrives late therefore doesn't undo what the user has typed in the meantime.
  const change = (part: Partial<MomentValues>) => setValues((before) => ({ ...before, ...part }));
  // Who only renames it on a journey leaves it where it is.
  const [isPlaceOpen, setIsPlaceOpen] = useState(() => isWithoutPlace(values));
  // Active only for the sun type, and only if the record came without a place or the user has
  // pressed a type since. The position comes in through `change`, like any other edit.
  usePosition(values.type === MomentTypes.SUN && isPlaceOpen, kind.tag, change);

  const save = () => {
    // Ignores a tap that arrives while the screen is closing, which would otherwise go back once
    // more and submit the records twice.
    if (!navigation.isFocused()) return;
    navigation.goBack();
    // With two others, a nameless one is numbered with 3.
    const name = values.name || numberName(others, t(kind.usualName), others.length + 1);
    const devices = buildAutomationDevices(kind.location, state, presets);
    const timeZone = findTimeZone(moment, values, kind.format);
    // The final name replaces the one in `values`, which may be empty, so every record built from
    // this save carries the same name.
    for (const built of buildMoments({ ...values, name }, devices, timeZone, kind.format)) onSubmit(built);
  };

  return (
    <PartEditor
      texts={kind.texts}
      headline={t(kind.headline)}
      name={values.name}
      onChangeName={(name) => change({ name })}
      nameKey="next"
      onRemove={onRemove}
      saveText={t(kind.saveText)}
      isComplete={isComplete(values, state.entityState.selectedDevices.length > 0)}
      onSave={save}
    >
      <TypeChoice
        type={values.type}
        onChange={(type) => {
          // Any press on a type allows a new position, even if the user only switches the sun off
          // and on again. Without this, a stored record would keep its old place whatever type the
          // user picks.
          setIsPlaceOpen(true);
          change({ type });
        }}
      />
      {values.type === MomentTypes.TIMER && (
        <>
          <DayOfWeek days={values.timerDays} onChange={(timerDays) => change({ timerDays })} />
          {kind.times.map(({ label, pickerLabel }, index) => {
            // Rows and clocks belong together by index: in a kind with two rows, the second one
            // shows and changes `clocks[1]` and leaves `clocks[0]` alone. A row without a clock
            // starts at midnight.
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
      {values.type === MomentTypes.SUN && (
        <SunFields values={values} onChange={change} hasDelay={kind.format.hasDelay} />
      )}
      {values.type === MomentTypes.DEVICE && (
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
  /**
   * Undefined as long as no type is chosen. None of the fields that depend on the type are shown
   * then.
   */
  type?: MomentType;
  onChange(type?: MomentType): void;
}

/**
 * Shows one button for each type, with at most one active. Pressing the active button again clears
 * the choice.
 */
function TypeChoice({ type, onChange }: TypeChoiceProps) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.types}>
      <Label secondary text={t('automation:triggers:types')} />
      <View style={styles.chips}>
        {Object.values(MomentTypes).map((each) => (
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
  values: MomentValues;
  /**
   * Takes just the fields that change; `MomentEditor` merges them into the rest.
   */
  onChange(part: Partial<MomentValues>): void;
  hasDelay: boolean;
}

function SunFields({ values, onChange, hasDelay }: SunFieldsProps) {
  // `delay` is a number of minutes, but its row works with hours and minutes. A delay of 95 is
  // passed on as hour 1 and minute 35, and comes back as 1 * 60 + 35 = 95.
  const { sunDays, delay, shift, event } = values;
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  const delayText = t('automation:triggers:delay');
  const check = (label: string, value: boolean, onPress: () => void) => (
    <CheckItem label={t(`automation:triggers:${label}`)} value={value} onPress={onPress} />
  );
  // The two items look independent but share one value, so ticking one unticks the other. With
  // "after" set, a press on "before" makes the shift "before", and another press on it makes it
  // undefined.
  const checkShift = (each: 'after' | 'before') =>
    check(each, shift === each, () => onChange({ shift: shift === each ? undefined : each }));
  // Follows the same rule as the shift. The value `sunSet` is put in lower case only for its text,
  // which is looked up as `automation:triggers:sunset`.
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
      {/* Too long in some languages to stand side by side. */}
      <View style={styles.events}>
        {checkEvent('sunSet')}
        {checkEvent('sunRise')}
      </View>
    </>
  );
}

/**
 * `flex: 1` gives both checks the same width in their row, whatever the length of their labels.
 */
const sheet = createThemedStyles(({ size }) => ({
  types: { gap: size.m },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: size.m },
  checks: { flexDirection: 'row', gap: size.m },
  check: { flex: 1 },
  events: { gap: size.m },
}));
