import { createContext, type ReactNode, useCallback, useContext, useState } from 'react';
import { type AudioColor, MusicSyncAudioWave } from './MusicSyncAudioWave';

type ColorUpdater = (color: AudioColor) => void;

export const AudioColorStateContext = createContext<AudioColor>(new MusicSyncAudioWave().getAudioColor());
export const AudioColorActionContext = createContext<ColorUpdater | null>(null);

/** The colour that screens show during silence. */
const silenceColor = { red: 64, green: 16, blue: 64 };

/** Provides the colour of the last block of sound. Only components that read it render again for each block. */
export function AudioColorProvider({ children }: { children: ReactNode }) {
  const [color, setColor] = useState(useContext(AudioColorStateContext));
  const update = useCallback<ColorUpdater>((latest) => {
    const { red, green, blue } = latest.calculatedColor;
    const calculatedColor = latest.lowSignal
      ? silenceColor
      : { red: Math.floor(red), green: Math.floor(green), blue: Math.floor(blue) };
    setColor({ ...latest, calculatedColor });
  }, []);
  return (
    <AudioColorActionContext value={update}>
      <AudioColorStateContext value={color}>{children}</AudioColorStateContext>
    </AudioColorActionContext>
  );
}

export const useAudioColorState = (): AudioColor => useContext(AudioColorStateContext);

/** Returns the function that updates the colour. It is the same function in every render. */
export function useModifiedColorUpdater(): ColorUpdater {
  const update = useContext(AudioColorActionContext);
  if (!update) throw new Error('useModifiedColorUpdater must be used within a AudioColorProvider');
  return update;
}
