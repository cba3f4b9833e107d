import { Path, type SvgProps } from 'react-native-svg';
import { Canvas } from './drawing/Canvas';
import { ellipse } from './drawing/paths';

const LETTERS = [
  'M0 0H44V12H28V64H16V12H0Z',
  `${ellipse(82, 32, 32, 32)}${ellipse(82, 32, 20, 20)}`,
  'M116 0H129L144 44L159 0H172L150.5 64H137.5Z',
  'M180 0H204A20 20 0 0 1 210.5 38.9L223 64H209.5L198 40H192V64H180ZM192 12V28H204A8 8 0 0 0 204 12Z',
  'M247.5 0H260.5L280 64H267.5L263.3 50H244.7L240.5 64H228ZM248.3 38H259.7L254 19Z',
].join('');

interface MusicSyncBackProps extends SvgProps {
  /** Whether Music Sync is running. If it isn't, the name is drawn at half its size. */
  active?: boolean;
  iconColor?: string;
}

/** The brand's name, shown behind the wave of Music Sync. */
export function MusicSyncBack({ active, iconColor, opacity, ...rest }: MusicSyncBackProps) {
  const scale = active ? 1 : 0.5;
  return (
    <Canvas
      width={280}
      height={64}
      preserveAspectRatio="xMinYMin slice"
      style={{ alignItems: 'center', justifyContent: 'center' }}
      {...rest}
    >
      <Path
        d={LETTERS}
        fill={iconColor}
        fillOpacity={opacity as number | undefined}
        fillRule="evenodd"
        transform={`translate(140 32) scale(${scale}) translate(-140 -32)`}
      />
    </Canvas>
  );
}
