import lottie, { type AnimationItem } from 'lottie-web/build/player/lottie_light';
import { useEffect, useRef } from 'react';
import { prefersReducedMotion } from './prefersReducedMotion';

/**
 * With reduced motion, an animation only shows the frame at this fraction of its length. Everything important is
 * visible in that frame.
 */
const STILL_POSITION = 0.75;

interface Layer {
  nm?: string;
  /** Effects, each with a type and its values in a fixed order. */
  ef?: readonly { ty: number; ef: readonly { v: { k: unknown } }[] }[];
}

interface PlayerProps {
  /** A Lottie document. It is copied, since the player modifies what it plays. */
  document: { layers: readonly Layer[] };
  autoPlay: boolean;
  loop: boolean;
  speed: number;
  /** Colours by the name of the root layer that they paint. */
  paints: ReadonlyMap<string, string>;
}

/** Paints a whole layer in a single colour, and keeps the opacity of its parts. */
const PAINT_STYLE = `
.painted-layer [fill]:not([fill="none"]) { fill: var(--layer-paint) }
.painted-layer [stroke]:not([stroke="none"]) { stroke: var(--layer-paint) }
`;

/** Plays a Lottie document that fills its parent. Anything that doesn't fit is cropped. */
export function AnimationPlayer({ document, autoPlay, loop, speed, paints }: PlayerProps) {
  const container = useRef<HTMLDivElement>(null);
  const animation = useRef<AnimationItem>(null);

  useEffect(() => {
    // lottie-web changes paths in place, and would change a shared one twice. A copy via JSON shares no objects.
    const copy: typeof document = JSON.parse(JSON.stringify(document));
    const item = lottie.loadAnimation({
      container: container.current!,
      renderer: 'svg',
      animationData: {
        ...copy,
        layers: copy.layers.map((layer, index) => ({ ...layer, cl: layerClass(index) })),
      },
      autoplay: false,
      loop,
      rendererSettings: { preserveAspectRatio: 'xMidYMid slice' },
    });
    document.layers.forEach((layer, index) => {
      const element = container.current!.querySelector<SVGElement>(`.${layerClass(index)}`);
      element?.style.setProperty('filter', shadowOf(layer));
    });
    animation.current = item;
    return () => {
      animation.current = null;
      item.destroy();
    };
  }, [document]);

  useEffect(() => {
    animation.current?.setLoop(loop);
  }, [document, loop]);

  useEffect(() => {
    animation.current?.setSpeed(speed);
  }, [document, speed]);

  useEffect(() => {
    const player = animation.current;
    if (!autoPlay) player?.goToAndStop(0, true);
    else if (prefersReducedMotion()) player?.goToAndStop(player.totalFrames * STILL_POSITION, true);
    else player?.play();
  }, [document, autoPlay]);

  // Repaints the running animation, so that a new colour doesn't restart it.
  useEffect(() => {
    document.layers.forEach(({ nm }, index) => {
      const layer = container.current?.querySelector<SVGElement>(`.${layerClass(index)}`);
      const color = nm === undefined ? undefined : paints.get(nm);
      layer?.classList.toggle('painted-layer', color !== undefined);
      layer?.style.setProperty('--layer-paint', color ?? null);
    });
  }, [document, paints]);

  return (
    <>
      <style href="animation-player" precedence="default">
        {PAINT_STYLE}
      </style>
      {/* `contain` lets the browser skip the layout of everything outside while the animation runs. */}
      <div ref={container} aria-hidden style={{ position: 'absolute', inset: 0, contain: 'strict' }} />
    </>
  );
}

const layerClass = (index: number) => `root-layer-${index}`;

const DROP_SHADOW = 25;

/**
 * Returns a layer's drop shadow as a CSS filter, since this build of the player draws no effects. The full build would
 * also run code from the animation's document.
 */
function shadowOf({ ef = [] }: Layer): string | null {
  const shadow = ef.find(({ ty }) => ty === DROP_SHADOW);
  if (!shadow) return null;
  const [color, opacity, direction, distance, softness] = shadow.ef.map(({ v }) => v.k) as [
    number[],
    number,
    number,
    number,
    number,
  ];
  const angle = (direction * Math.PI) / 180;
  const [x, y] = [distance * Math.sin(angle), -distance * Math.cos(angle)];
  const channels = color.slice(0, 3).map((channel) => Math.round(channel * 255));
  return `drop-shadow(${x.toFixed(2)}px ${y.toFixed(2)}px ${softness / 2}px rgb(${channels.join(' ')} / ${opacity / 255}))`;
}
