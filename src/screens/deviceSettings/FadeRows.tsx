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

type Part = keyof FadeSetting;
const PARTS: readonly Part[] = ['in', 'out'];

interface FadeOptions {
  /** What is faded. */
  entityName?: string;
  /** The row's labels. */
  labels: Record<Part, string>;
  /** The times in force, in milliseconds. */
  fade: Partial<FadeSetting> | undefined;
  onChange(part: Part, duration: number): void;
}

/** The two rows in which lamps get their times to fade, and the pickers that open from them. */
export function useFadeRows(options: FadeOptions): { rows: ListItemProps[]; pickers: ReactNode } {
  const { entityName = '', labels, fade, onChange } = options;
  const [open, setOpen] = useState<Part>();
  const close = () => setOpen(undefined);
  return {
    rows: PARTS.map((part) => ({
      label: labels[part],
      labelNumberOfLines: 2,
      rightElement: getRightElementFadeInOut(fade?.[part]),
      onPress: () => setOpen(part),
    })),
    pickers: PARTS.map((part) => (
      <DurationPickerModal
        // The picker reads its time once.
        key={`${part} ${fade?.[part] ?? 0}`}
        restriction
        isVisible={open === part}
        duration={fade?.[part] ?? 0}
        onBackdropPress={close}
        handleSubmit={(duration) => {
          onChange(part, duration);
          close();
        }}
        headerElement={<PickerHeader part={part} entityName={entityName} />}
      />
    )),
  };
}

function PickerHeader({ part, entityName }: { part: Part; entityName: string }) {
  const { t } = useTranslation();
  const [styles] = useTheme(sheet);
  return (
    <View style={styles.header}>
      <SpanFormatter center data={t(`fade:${part}`)} wrapperStyle={styles.title} spanStyle={styles.title} />
      <Paragraph center secondary text={t(`fade:fade_${part}_description`, { device_name: entityName })} />
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  header: { gap: size.s, marginBottom: size.l },
  title: { ...Fonts.titleNormal, textTransform: 'capitalize' },
}));
