import { Pressable } from 'react-native';
import Svg, { Path } from 'react-native-svg';

interface ExternalLinkProps {
  onPress?: () => void;
  iconColor?: string;
  size?: number;
}

const FRAME = ['M0 8h2v20H0Z', 'M0 8h10v2H0Z', 'M17 18h2v10h-2Z', 'M1 26h17v2H1Z'];
const ARROW = 'M9.69 15.79L18.08 7.4H11.8V5.4H21.5V15.1H19.5V8.82L11.11 17.21Z';

/**
 * The icon for links that open outside the app. The keyboard and screen readers skip it, because the element next to it
 * opens the same link.
 */
export function ExternalLink({ onPress, iconColor, size = 27 }: ExternalLinkProps) {
  return (
    <Pressable onPress={onPress} focusable={false} tabIndex={-1} aria-hidden>
      <Svg width={size} height={(size * 28) / 27} viewBox="0 0 27 28">
        {[...FRAME, ARROW].map((d) => (
          <Path key={d} d={d} fill={iconColor} />
        ))}
      </Svg>
    </Pressable>
  );
}
