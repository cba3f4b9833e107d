import { View } from 'react-native';
import type { ToastConfig } from 'react-native-toast-message';
import { Label } from '../Label';
import { Paragraph } from '../Paragraph';
import { createThemedStyles, useTheme } from '../theme/createThemedStyles';
import { CUSTOM_TOAST_VARIANTS, type ToastVariant } from './toastVariants';

interface ToastProps {
  text1?: string;
  text2?: string;
  /** Whether the toast is on the screen. A hidden toast is still rendered, until the next toast replaces it. */
  isVisible?: boolean;
}

/** A toast. Its variant only sets the colour of the bar at the left. */
function ToastCard({ text1 = '', text2, isVisible = true, variant }: ToastProps & { variant: ToastVariant }) {
  const [styles, { green, error }] = useTheme(sheet);
  const barColors: Record<ToastVariant, string> = {
    [CUSTOM_TOAST_VARIANTS.SUCCESS]: green,
    [CUSTOM_TOAST_VARIANTS.WARNING]: '#FFE552',
    [CUSTOM_TOAST_VARIANTS.ERROR]: error,
    [CUSTOM_TOAST_VARIANTS.INFO]: '#89CFF0',
  };
  return (
    <View style={styles.place}>
      <View role={isVisible ? 'alert' : undefined} aria-hidden={!isVisible} style={styles.card}>
        <View style={[styles.bar, { backgroundColor: barColors[variant] }]} />
        <View style={styles.texts}>
          <Label text={text1} style={styles.title} />
          {text2 ? <Paragraph text={text2} style={styles.message} /> : null}
        </View>
      </View>
    </View>
  );
}

const createToast = (variant: ToastVariant) => (toast: ToastProps) => (
  <ToastCard text1={toast.text1} text2={toast.text2} isVisible={toast.isVisible} variant={variant} />
);

export const CustomToastSuccess = createToast(CUSTOM_TOAST_VARIANTS.SUCCESS);
export const CustomToastWarning = createToast(CUSTOM_TOAST_VARIANTS.WARNING);
export const CustomToastError = createToast(CUSTOM_TOAST_VARIANTS.ERROR);
export const CustomToastInfo = createToast(CUSTOM_TOAST_VARIANTS.INFO);

export const toastConfig: ToastConfig = {
  [CUSTOM_TOAST_VARIANTS.SUCCESS]: CustomToastSuccess,
  [CUSTOM_TOAST_VARIANTS.WARNING]: CustomToastWarning,
  [CUSTOM_TOAST_VARIANTS.ERROR]: CustomToastError,
  [CUSTOM_TOAST_VARIANTS.INFO]: CustomToastInfo,
};

const sheet = createThemedStyles(({ cardSecondary, size }) => ({
  place: { alignSelf: 'stretch', paddingHorizontal: 20 },
  card: {
    flexDirection: 'row',
    // Not `card`, which is translucent in some themes.
    backgroundColor: cardSecondary,
    borderRadius: 8,
    overflow: 'hidden',
    boxShadow: '0 2px 12px rgba(0, 0, 0, 0.18)',
  },
  bar: { width: 10, borderTopLeftRadius: 8, borderBottomLeftRadius: 8 },
  texts: { flex: 1, padding: size.l },
  title: { fontSize: 17, lineHeight: 24, minHeight: 24 },
  message: { fontSize: 11, lineHeight: 14 },
}));
