import { View } from 'react-native';
import { isDarkFill } from '#/control/lamps/SquareTile';
import { rgbToHex } from '#/core/colors/colorTexts';
import type { EffectStep } from '#/devices/effects/effectCommands';
import { Arrow, DragDropIcon, DurationSmallIcon, EditIcon, TransitionTimeIcon } from '#/icons';
import { readFontScale } from '#/platform/fontScale';
import { useSortableItem } from '#/platform/SortableList';
import { getRightElementDurationTime } from '#/ui/durationTexts';
import { Label } from '#/ui/Label';
import { Touchable } from '#/ui/Touchable';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { ibmWeights } from '#/ui/theme/typography';
import {
  type EffectFamilies,
  getPreviewColor,
  hasColors,
  hasWhites,
  type ShownChannels,
} from './effectSteps';

const CLOSED_ITEM_HEIGHT = 72;
/** The height of one line of values. A step shows up to three lines. */
const LINE_HEIGHT = 18;

interface EffectItemTitleProps {
  step: EffectStep;
  shown: ShownChannels;
  families: EffectFamilies;
  isOpen: boolean;
  onPress(): void;
}

/** The summary of a step. A tap opens the step. A long press, or dragging up or down with the mouse, moves it. */
export function EffectItemTitle({ step, shown, families, isOpen, onPress }: EffectItemTitleProps) {
  const [styles, { text, quiet }] = useTheme(sheet);
  const { areaProps, handleProps } = useSortableItem();
  const color = getPreviewColor(shown);
  const time = (ms: number) => getRightElementDurationTime(ms).toLowerCase().trim();

  return (
    <View {...areaProps} style={styles.title}>
      <View {...handleProps} style={styles.handle}>
        <DragDropIcon iconColor={quiet} />
      </View>
      <Touchable accessibilityState={{ expanded: isOpen }} onPress={onPress} style={styles.summary}>
        <View style={[styles.swatch, { backgroundColor: rgbToHex(color) }]}>
          {isOpen && <EditIcon iconColor={isDarkFill([color]) ? '#FFFFFF' : '#000000'} />}
        </View>
        {hasColors(families) && (
          <View style={styles.colors}>
            <Value name="R" value={shown.red} />
            <Value name="G" value={shown.green} />
            <Value name="B" value={shown.blue} />
          </View>
        )}
        <View style={styles.rest}>
          {hasWhites(families) && <Value name="CW" value={`${shown.coldWhite}%`} />}
          {hasWhites(families) && <Value name="WW" value={`${shown.warmWhite}%`} />}
          <View style={styles.time}>
            <DurationSmallIcon iconColor={text} />
            <Label text={time(step.duration)} style={styles.value} />
          </View>
          {families.rgb && !families.rgb_cwww && (
            <View style={styles.time}>
              <TransitionTimeIcon size={16} iconColor={text} />
              <Label text={time(step.transition)} style={styles.value} />
            </View>
          )}
        </View>
        <View style={isOpen && styles.turned}>
          <Arrow iconColor={text} />
        </View>
      </Touchable>
    </View>
  );
}

function Value({ name, value }: { name: string; value: string | number }) {
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.time}>
      <Label text={name} style={[styles.value, styles.name]} />
      <Label text={String(value)} style={styles.value} />
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  title: {
    height: Math.max(CLOSED_ITEM_HEIGHT, 3 * LINE_HEIGHT * readFontScale() + 2 * size.s),
    flexDirection: 'row',
    alignItems: 'center',
    userSelect: 'none',
  },
  handle: { height: '100%', paddingHorizontal: size.s, justifyContent: 'center', borderRadius: size.m },
  summary: {
    flex: 1,
    height: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: size.m + size.s,
    paddingRight: size.m,
    borderRadius: size.m,
  },
  swatch: { width: 60, height: 60, borderRadius: 10, alignItems: 'center', justifyContent: 'center' },
  /** Wide enough for three digits, so that all rows are aligned. */
  colors: { minWidth: 42 },
  rest: { flex: 1 },
  time: { flexDirection: 'row', alignItems: 'center', gap: size.s },
  value: { ...ibmWeights.regular, fontSize: 13, lineHeight: LINE_HEIGHT, fontVariant: ['tabular-nums'] },
  name: { ...ibmWeights.semibold, minWidth: 12 },
  turned: { transform: [{ rotate: '180deg' }] },
}));
