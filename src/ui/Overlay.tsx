import { type ReactNode, useEffect } from 'react';
import { Modal, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { onBackKey } from '#/platform/backKey';
import { prefersReducedMotion } from '#/platform/prefersReducedMotion';

interface OverlayProps {
  isVisible: boolean;
  /** Called when the user taps outside the content or presses the back key. */
  onClose(): void;
  /** The overlay's name for screen readers. */
  label: string;
  dimming: number;
  children?: ReactNode;
}

/** Dims the whole screen, including the status bar, and shows its content in the centre. */
export function Overlay({ isVisible, onClose, label, dimming, children }: OverlayProps) {
  const { top, bottom } = useSafeAreaInsets();
  useEffect(() => {
    if (!isVisible) return;
    return onBackKey(() => {
      onClose();
      return true;
    });
  }, [isVisible, onClose]);

  return (
    <Modal
      visible={isVisible}
      transparent
      statusBarTranslucent
      animationType={prefersReducedMotion() ? 'none' : 'fade'}
      onRequestClose={onClose}
      accessibilityLabel={label}
    >
      <View style={[styles.screen, { paddingTop: top, paddingBottom: bottom }]}>
        <Backdrop onPress={onClose} dimming={dimming} />
        {children}
      </View>
    </Modal>
  );
}

/** The dimmed area. It can't be focused, because keyboard users close the overlay with Escape. */
const Backdrop = ({ onPress, dimming }: { onPress(): void; dimming: number }) => (
  <View
    style={[StyleSheet.absoluteFill, styles.backdrop, { opacity: dimming }]}
    onStartShouldSetResponder={() => true}
    onResponderRelease={onPress}
  />
);

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  backdrop: { backgroundColor: 'black' },
});
