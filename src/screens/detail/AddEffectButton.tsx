import { useContext, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { AddButton } from '#/icons';
import { Button } from '#/ui/Button';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useLowScreen } from '#/ui/useLowScreen';
import { DetailContext } from './DetailContext';

interface AddEffectButtonProps {
  isWanted: boolean;
  /** There is no button without it. */
  onPress: (() => void) | undefined;
}

/**
 * Adds an effect. It lies over the bottom of the detail screen; on a phone held sideways it would cover the
 * controls there, and stands above them.
 */
export function AddEffectButton({ isWanted, onPress }: AddEffectButtonProps) {
  const { setBottomElement } = useContext(DetailContext);
  const open = useRef(onPress);
  open.current = onPress;
  const isShown = isWanted && onPress !== undefined;
  const isLow = useLowScreen();
  const isOverBottom = isShown && !isLow;
  useEffect(
    () =>
      setBottomElement(isOverBottom ? <RoundButton isOver onPress={() => open.current?.()} /> : undefined),
    [isOverBottom, setBottomElement],
  );
  return isShown && isLow && <RoundButton onPress={onPress} />;
}

function RoundButton({ isOver, onPress }: { isOver?: boolean; onPress(): void }) {
  const { t } = useTranslation();
  const [styles, { primary, button }] = useTheme(sheet);
  return (
    <View style={[styles.place, isOver ? styles.overBottom : styles.aboveControls]}>
      <Button text={t('common:add')} onPress={onPress} containerStyle={styles.button}>
        <AddButton backgroundColor={primary} iconColor={button.text} />
      </Button>
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  place: { alignItems: 'center', pointerEvents: 'box-none' },
  // The controls keep a distance of their own, which must not cover it.
  aboveControls: { marginBottom: -size.xl, zIndex: 1 },
  overBottom: { position: 'absolute', left: 0, right: 0, bottom: size.xl },
  button: { minWidth: 0, minHeight: 0, paddingHorizontal: 0, borderWidth: 0 },
}));
