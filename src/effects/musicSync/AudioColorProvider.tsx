import { createContext, type ReactNode, useCallback, useContext, useState } from 'react';
import { type AudioColor, MusicSyncAudioWave } from './MusicSyncAudioWave';

type ColorUpdater = (color: AudioColor) => void;

export const AudioColorStateContext = createContext<AudioColor>(new MusicSyncAudioWave().getAudioColor());
export const AudioColorActionContext = createContext<ColorUpdater | null>(null);

/** What the screens show in silence. */
const silence = { red: 64, green: 16, blue: 64 };

/** The colour of the last block of sound. Only those who read it are drawn again with every new one. */
export function AudioColorProvider({ children }: { children: ReactNode }) {
  const [color, setColor] = useState(useContext(AudioColorStateContext));
  const update = useCallback<ColorUpdater>((heard) => {
    const { red, green, blue } = heard.calculatedColor;
    const calculatedColor = heard.lowSignal
      ? silence
      : { red: Math.floor(red), green: Math.floor(green), blue: Math.floor(blue) };
    setColor({ ...heard, calculatedColor });
  }, []);
  return (
    <AudioColorActionContext value={update}>
      <AudioColorStateContext value={color}>{children}</AudioColorStateContext>
    </AudioColorActionContext>
  );
}

export const useAudioColorState = (): AudioColor => useContext(AudioColorStateContext);

/** The same function for as long as the app runs. */
export function useModifiedColorUpdater(): ColorUpdater {
  const update = useContext(AudioColorActionContext);
  if (!update) throw new Error('useModifiedColorUpdater must be used within a AudioColorProvider');
  return update;
}
