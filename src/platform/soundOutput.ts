import { nextFrame } from './pageTime'

// Sounds are made at the moment they play, out of voices: a tone or a burst of noise, each with its own loudness.

/** A value from a moment on, in seconds after the voice's start; with a ramp, the value that is reached then. */
export interface SoundStep {
  value: number
  at: number
  ramp?: 'exponential' | 'linear'
}

export interface Voice {
  wave: 'sine' | 'triangle' | 'square' | 'noise'
  /** Seconds after the sound's start. */
  start: number
  /** Of the tone, or of the filter through which noise passes. */
  frequency: SoundStep[]
  gain: SoundStep[]
  stop: number
  /** Noise only: the filter's quality, and how many seconds of noise there are. */
  quality?: number
  length?: number
}

function schedule(parameter: AudioParam, steps: SoundStep[], start: number) {
  for (const { value, at, ramp } of steps) {
    if (ramp === 'exponential') parameter.exponentialRampToValueAtTime(value, start + at)
    else if (ramp === 'linear') parameter.linearRampToValueAtTime(value, start + at)
    else parameter.setValueAtTime(value, start + at)
  }
}

function noiseSource(context: AudioContext, { frequency, quality = 1, length = 0 }: Voice, start: number) {
  const buffer = context.createBuffer(1, Math.floor(context.sampleRate * length), context.sampleRate)
  const samples = buffer.getChannelData(0)
  for (let index = 0; index < samples.length; index++) samples[index] = Math.random() * 2 - 1
  const source = context.createBufferSource()
  source.buffer = buffer
  const filter = context.createBiquadFilter()
  filter.type = 'bandpass'
  filter.Q.value = quality
  schedule(filter.frequency, frequency, start)
  source.connect(filter)
  return { source, output: filter }
}

function toneSource(context: AudioContext, wave: OscillatorType, { frequency }: Voice, start: number) {
  const source = context.createOscillator()
  source.type = wave
  schedule(source.frequency, frequency, start)
  return { source, output: source }
}

function playVoice(context: AudioContext, voice: Voice) {
  const start = context.currentTime + voice.start
  const { source, output } =
    voice.wave === 'noise' ? noiseSource(context, voice, start) : toneSource(context, voice.wave, voice, start)
  const volume = context.createGain()
  schedule(volume.gain, voice.gain, start)
  output.connect(volume).connect(context.destination)
  source.start(start)
  source.stop(start + voice.stop)
}

/** Returns a player of voices. A device that can't or won't play stays silent: whatever made the sound goes on. */
export function createSoundOutput(): (voices: Voice[]) => void {
  let context: AudioContext | undefined
  return async voices => {
    try {
      if (!context || context.state === 'closed') context = new AudioContext()
      if (context.state === 'suspended') context.resume().catch(() => {})
      // What was pressed is seen before it is heard.
      await nextFrame()
      for (const voice of voices) playVoice(context, voice)
    } catch {
      // Silence is all that is lost.
    }
  }
}
