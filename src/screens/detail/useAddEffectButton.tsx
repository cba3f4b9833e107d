import { type ReactNode, useContext, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { AddButton } from '#/icons';
import { Button } from '#/ui/Button';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useLowScreen } from '#/ui/useLowScreen';
import { DetailContext } from './DetailContext';

/**
 * Lays the button that adds an effect over the bottom of the detail screen, while it is wanted there. On a
 * phone held sideways it would cover the controls; it then comes back, to stand among them.
 */
export function useAddEffectButton(
  isWanted: boolean,
  navigateToAddEffect: (() => void) | undefined,
): ReactNode {
  const { setBottomElement } = useContext(DetailContext);
  const open = useRef(navigateToAddEffect);
  open.current = navigateToAddEffect;
  const isShown = isWanted && navigateToAddEffect !== undefined;
  const isLow = useLowScreen();
  const isOverBottom = isShown && !isLow;
  useEffect(
    () =>
      setBottomElement(
        isOverBottom ? <AddEffectButton isOver onPress={() => open.current?.()} /> : undefined,
      ),
    [isOverBottom, setBottomElement],
  );
  return isShown && isLow && <AddEffectButton onPress={navigateToAddEffect} />;
}

function AddEffectButton({ isOver, onPress }: { isOver?: boolean; onPress(): void }) {
  const { t } = useTranslation();
  const [styles, { primary, button }] = useTheme(sheet);
  return (
    <View style={[styles.place, isOver ? styles.overBottom : styles.amongControls]}>
      <Button text={t('common:add')} onPress={onPress} containerStyle={styles.button}>
        <AddButton backgroundColor={primary} iconColor={button.text} />
      </Button>
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  place: { alignItems: 'center', pointerEvents: 'box-none' },
  // The controls keep a distance of their own, which must not cover it.
  amongControls: { marginBottom: -size.xl, zIndex: 1 },
  overBottom: { position: 'absolute', left: 0, right: 0, bottom: size.xl },
  button: { minWidth: 0, minHeight: 0, paddingHorizontal: 0, borderWidth: 0 },
}));
