import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { SoundTask } from '#/icons';
import { defaultStyleSheetFactory, useTheme } from '#/ui/theme/createThemedStyles';
import { TaskRow, TaskSectionContainer, TaskSwitch } from './TaskSectionContainer';

interface SoundTaskSectionProps {
  soundName: string;
  rightElement?: ReactNode;
  navigateToSoundSelection(): void;
  loopFlag: boolean;
  setLoopFlag(loops: boolean): void;
}

export function SoundTaskSection(props: SoundTaskSectionProps) {
  const { t } = useTranslation();
  const [, { text, card }] = useTheme(defaultStyleSheetFactory);
  return (
    <TaskSectionContainer
      title={t('nature_sound:sound')}
      icon={<SoundTask iconColor={text} cardColor={card} />}
    >
      <TaskRow
        label={props.soundName}
        rightElement={props.rightElement}
        onPress={() => props.navigateToSoundSelection()}
      />
      <TaskSwitch
        label={t('Loop', { defaultValue: 'Loop' })}
        value={props.loopFlag}
        onChange={props.setLoopFlag}
      />
    </TaskSectionContainer>
  );
}
