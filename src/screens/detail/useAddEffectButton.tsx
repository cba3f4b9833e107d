import { useContext, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { View } from 'react-native';
import { AddButton } from '#/icons';
import { Button } from '#/ui/Button';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { DetailContext } from './DetailContext';

/** Lays the button that adds an effect over the bottom of the detail screen, while it is wanted there. */
export function useAddEffectButton(isWanted: boolean, navigateToAddEffect: (() => void) | undefined): void {
  const { setBottomElement } = useContext(DetailContext);
  const open = useRef(navigateToAddEffect);
  open.current = navigateToAddEffect;
  const isShown = isWanted && navigateToAddEffect !== undefined;
  useEffect(
    () => setBottomElement(isShown ? <AddEffectButton onPress={() => open.current?.()} /> : undefined),
    [isShown, setBottomElement],
  );
}

function AddEffectButton({ onPress }: { onPress(): void }) {
  const { t } = useTranslation();
  const [styles, { primary, button }] = useTheme(sheet);
  return (
    <View style={styles.place}>
      <Button text={t('common:add')} onPress={onPress} containerStyle={styles.button}>
        <AddButton backgroundColor={primary} iconColor={button.text} />
      </Button>
    </View>
  );
}

const sheet = createThemedStyles(({ size }) => ({
  place: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: size.xl,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  button: { minWidth: 0, minHeight: 0, paddingHorizontal: 0, borderWidth: 0 },
}));
