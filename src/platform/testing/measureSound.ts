/**
 * Returns how many minutes a player's file lasts, and the longest silence in its first two minutes, in milliseconds.
 */
export async function measureSound(player: HTMLAudioElement) {
  const file = await (await fetch(player.src)).blob();
  const minutes = Math.round(player.duration / 60);
  // An MP3 file can be cut anywhere, since it consists of independent frames.
  const twoMinutes = file.slice(0, (2 * file.size) / minutes);
  return { minutes, longestSilence: await findLongestSilence(twoMinutes) };
}

async function findLongestSilence(sound: Blob): Promise<number> {
  const decoder = new OfflineAudioContext({ length: 1, sampleRate: 32_000 }); // only converts the file to numbers
  const audio = await decoder.decodeAudioData(await sound.arrayBuffer());

  let silence = 0;
  let longestSilence = 0;
  for (const volume of audio.getChannelData(0)) {
    const isSilent = Math.abs(volume) < 0.02; // the loudest possible sound has 1
    silence = isSilent ? silence + 1 : 0;
    longestSilence = Math.max(longestSilence, silence);
  }
  const valuesPerMillisecond = audio.sampleRate / 1000;
  return longestSilence / valuesPerMillisecond;
}
