const rate = 16_000
const headerLength = 44

/** A recording in another form, as WAV. Fails where the browser can't read it. */
export async function wavOf(recording: Blob): Promise<Blob> {
  // Decoding brings it to the rate of its context.
  const sound = await new OfflineAudioContext(1, 1, rate).decodeAudioData(await recording.arrayBuffer())
  const channels = Array.from({ length: sound.numberOfChannels }, (_, at) => sound.getChannelData(at))
  const wav = new DataView(new ArrayBuffer(headerLength + sound.length * 2))
  const write = (at: number, word: string) => {
    for (let index = 0; index < word.length; index++) wav.setUint8(at + index, word.charCodeAt(index))
  }
  write(0, 'RIFF')
  wav.setUint32(4, wav.byteLength - 8, true)
  write(8, 'WAVEfmt ')
  wav.setUint32(16, 16, true)
  // Plain samples, one channel of 16 bits.
  wav.setUint16(20, 1, true)
  wav.setUint16(22, 1, true)
  wav.setUint32(24, rate, true)
  wav.setUint32(28, rate * 2, true)
  wav.setUint16(32, 2, true)
  wav.setUint16(34, 16, true)
  write(36, 'data')
  wav.setUint32(40, sound.length * 2, true)
  for (let at = 0; at < sound.length; at++) {
    let sum = 0
    for (const channel of channels) sum += channel[at] ?? 0
    const value = Math.max(-1, Math.min(1, sum / channels.length))
    wav.setInt16(headerLength + at * 2, value * 0x7fff, true)
  }
  return new Blob([wav], { type: 'audio/wav' })
}
