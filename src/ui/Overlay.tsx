import { type ReactNode, useEffect } from 'react';
import { Modal, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { onBackKey } from '#/platform/backKey';
import { wantsLessMotion } from '#/platform/lessMotion';

interface OverlayProps {
  isVisible: boolean;
  /** The user wants to leave: a tap beside the content or the back key. */
  onClose(): void;
  /** Says to screen readers what has opened. */
  label: string;
  dimming: number;
  children?: ReactNode;
}

/** Dims the whole screen, status bar included, and centres its content above it. */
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
      animationType={wantsLessMotion() ? 'none' : 'fade'}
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

/** No stop for the keyboard, which leaves with its own key. */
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
