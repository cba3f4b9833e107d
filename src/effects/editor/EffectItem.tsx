import { memo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import type { EffectStep } from '#/devices/effects/effectCommands';
import { CopyIcon, PaperBin } from '#/icons';
import { useSortableItem } from '#/platform/SortableList';
import { FoldingContent, useFolding } from '#/ui/FoldingContent';
import { Swipeout } from '#/ui/Swipeout';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { EffectItemBody } from './EffectItemBody';
import { EffectItemTitle } from './EffectItemTitle';
import { useAddStep, useEffectActions } from './EffectProvider';
import { type EffectFamilies, type ShownChannels, toShownChannels, toStoredChannels } from './effectSteps';

interface EffectItemProps {
  effect: EffectStep;
  /** The lamp families that the effect is for. They determine which colours are available. */
  families: EffectFamilies;
}

/** One step of an effect. Can be opened to change it. */
export const EffectItem = memo(function EffectItem({ effect, families }: EffectItemProps) {
  const { t } = useTranslation();
  const [styles, { primary, cardSecondary, button, white }] = useTheme(sheet);
  const { isDragged } = useSortableItem();
  const { changeStep, removeStep } = useEffectActions();
  const addStep = useAddStep();
  const { isOpen, progress, toggle } = useFolding(100);
  const [wasOpen, setWasOpen] = useState(false);

  /** The values of a slider while it is moved. They are shown, but aren't part of the effect yet. */
  const [moved, setMoved] = useState<Partial<ShownChannels>>({});
  const shown = { ...toShownChannels(effect), ...moved };
  const change = (fields: Partial<EffectStep>) => {
    setMoved({});
    changeStep(effect.key, fields);
  };

  return (
    <Swipeout
      isLocked={isDragged}
      containerStyle={styles.row}
      leftButtons={[
        {
          label: t('spoken:copy'),
          onPress: () => addStep(effect),
          style: { backgroundColor: primary },
          children: <CopyIcon iconColor={button.text} />,
        },
      ]}
      rightButtons={[
        {
          label: t('common:remove'),
          onPress: () => removeStep(effect.key),
          style: styles.remove,
          children: <PaperBin iconColor={white} />,
        },
      ]}
    >
      <View
        // The touch has turned into a scroll, so the slider's value is discarded.
        onPointerCancel={() => setMoved({})}
        style={[styles.card, { borderColor: isDragged ? primary : cardSecondary }]}
      >
        <EffectItemTitle
          step={effect}
          shown={shown}
          families={families}
          isOpen={isOpen}
          onPress={() => {
            setWasOpen(true);
            toggle();
          }}
        />
        {wasOpen && (
          <FoldingContent isOpen={isOpen} progress={progress}>
            <EffectItemBody
              step={effect}
              shown={shown}
              families={families}
              onMove={setMoved}
              onChoose={(channels) => change(toStoredChannels(channels))}
              onChange={change}
            />
          </FoldingContent>
        )}
      </View>
    </Swipeout>
  );
});

const sheet = createThemedStyles(({ cardSecondary, red, size }) => ({
  row: { marginBottom: size.m, borderRadius: size.l },
  card: { borderWidth: 2, borderRadius: size.l, backgroundColor: cardSecondary },
  remove: { backgroundColor: red },
}));
