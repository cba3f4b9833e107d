import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { FadeSetting } from '#/devices/devicesSlice';
import { getRightElementFadeInOut } from '#/ui/durationTexts';
import type { ListItemProps } from '#/ui/ListItem';
import { Paragraph } from '#/ui/Paragraph';
import { DurationPickerModal } from '#/ui/pickers/DurationPickerModal';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { Fonts } from '#/ui/theme/typography';

type FadeDirection = keyof FadeSetting;
const FADE_DIRECTIONS: readonly FadeDirection[] = ['in', 'out'];

interface FadeOptions {
  entityName?: string;
  labels: Record<FadeDirection, string>;
  fade: Partial<FadeSetting> | undefined;
  onChange(direction: FadeDirection, duration: number): void;
}

export function useFadeRows(options: FadeOptions): { rows: ListItemProps[]; pickers: ReactNode } {
  const { entityName = '', labels, fade, onChange } = options;
  const [open, setOpen] = useState<FadeDirection>();
  const close = () => setOpen(undefined);
  return {
    rows: FADE_DIRECTIONS.map((direction) => ({
      label: labels[direction],
      labelNumberOfLines: 2,
      rightElement: getRightElementFadeInOut(fade?.[direction]),
      onPress: () => setOpen(direction),
    })),
    pickers: FADE_DIRECTIONS.map((direction) => (
      <DurationPickerModal
        // Creates a new picker when the time changes, since a picker reads the time only once.
        key={`${direction} ${fade?.[direction] ?? 0}`}
        restriction
        isVisible={open === direction}
        duration={fade?.[direction] ?? 0}
        onBackdropPress={close}
        handleSubmit={(duration) => {
          onChange(direction, duration);
          close();
        }}
        headerElement={<PickerHeader direction={direction} entityName={entityName} />}
      />
    )),
  };
}

function PickerHeader({ direction, entityName }: { direction: FadeDirection; entityName: string }) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.header}>
      <SpanFormatter
        center
        data={t(`fade:${direction}`)}
        wrapperStyle={styles.title}
        spanStyle={styles.title}
      />
      <Paragraph
        center
        secondary
        text={t(`fade:fade_${direction}_description`, { device_name: entityName })}
      />
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  header: { gap: size.s, marginBottom: size.l },
  title: { ...Fonts.titleNormal, textTransform: 'capitalize' },
}));
