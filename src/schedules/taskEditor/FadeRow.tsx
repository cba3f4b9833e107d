import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { getRightElementFadeInOut } from '#/ui/durationTexts';
import { Paragraph } from '#/ui/Paragraph';
import { DurationPickerModal } from '#/ui/pickers/DurationPickerModal';
import { SpanFormatter } from '#/ui/SpanFormatter';
import { TaskRow } from './TaskSectionContainer';

interface FadeRowProps {
  direction: 'in' | 'out';
  /** In milliseconds. */
  value?: number;
  onChange(value: number): void;
}

export function FadeRow({ direction, value = 0, onChange }: FadeRowProps) {
  const { t } = useTranslation();
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <TaskRow
        label={t(`tasks:fade_${direction}`)}
        rightElement={getRightElementFadeInOut(value)}
        onPress={() => setIsOpen(true)}
      />
      {isOpen && (
        <DurationPickerModal
          isVisible
          duration={value}
          headerElement={
            <View>
              <SpanFormatter center data={t(`fade:${direction}`)} />
              <Paragraph
                center
                text={t(`fade:fade_${direction}_description`, { device_name: t('device:selected_devices') })}
              />
            </View>
          }
          onBackdropPress={() => setIsOpen(false)}
          handleSubmit={(next) => {
            onChange(next);
            setIsOpen(false);
          }}
        />
      )}
    </>
  );
}
