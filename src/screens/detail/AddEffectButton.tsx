import { useContext, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { AddButton } from '#/icons';
import { Button } from '#/ui/Button';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { useLandscapeLayout } from '#/ui/useLandscapeLayout';
import { DetailContext } from './DetailContext';

interface AddEffectButtonProps {
  isVisible: boolean;
  /** Opens the editor for a new effect. If undefined, there is no button. */
  onPress: (() => void) | undefined;
}

/**
 * Floats over the bottom of the detail screen. In landscape, the button would cover the controls there, so it is placed
 * between the tabs and the controls instead.
 */
export function AddEffectButton({ isVisible, onPress }: AddEffectButtonProps) {
  const { setBottomElement } = useContext(DetailContext);
  const open = useRef(onPress);
  open.current = onPress;
  const isShown = isVisible && onPress !== undefined;
  const isLandscape = useLandscapeLayout();
  const isOverBottom = isShown && !isLandscape;
  useEffect(
    () =>
      setBottomElement(
        isOverBottom ? <RoundButton isFloating onPress={() => open.current?.()} /> : undefined,
      ),
    [isOverBottom, setBottomElement],
  );
  return isShown && isLandscape && <RoundButton onPress={onPress} />;
}

function RoundButton({ isFloating, onPress }: { isFloating?: boolean; onPress(): void }) {
  const { t } = useTranslation();
  const [styles, { primary, button }] = useTheme(sheet);
  return (
    <View style={[styles.place, isFloating ? styles.overBottom : styles.aboveControls]}>
      <Button text={t('common:add')} onPress={onPress} containerStyle={styles.button}>
        <AddButton backgroundColor={primary} iconColor={button.text} />
      </Button>
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  place: { alignItems: 'center', pointerEvents: 'box-none' },
  // The button overlaps the top margin of the controls, and has to stay in front of it.
  aboveControls: { marginBottom: -size.xl, zIndex: 1 },
  overBottom: { position: 'absolute', left: 0, right: 0, bottom: size.xl },
  button: { minWidth: 0, minHeight: 0, paddingHorizontal: 0, borderWidth: 0 },
}));
