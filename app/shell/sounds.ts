import { storage } from './storage'

/** Each note has its pitch in Hz and the second at which it starts. */
const tunes = {
  habit: [
    [784, 0],
    [988, 0.08],
    [1319, 0.16],
  ],
  target: [
    [659, 0],
    [988, 0.07],
  ],
} as const
const RING_SECONDS = 0.55

let speaker: AudioContext | undefined

function strike(speaker: AudioContext, frequency: number, at: number, loudness: number) {
  const tone = new OscillatorNode(speaker, { frequency })
  const volume = new GainNode(speaker, { gain: 0 })
  volume.gain
    .setValueAtTime(0, at)
    .linearRampToValueAtTime(loudness, at + 0.008)
    .exponentialRampToValueAtTime(0.0001, at + RING_SECONDS)
  tone.connect(volume).connect(speaker.destination)
  tone.start(at)
  tone.stop(at + RING_SECONDS)
}

/**
 * Plays the sound for a habit's check-in or a target's step, if it is switched on under 提醒与声音 and the account's bell is on. Call
 * it directly in the tap, before any `await`, because phones don't play it otherwise.
 */
export function playSound(book: keyof typeof tunes) {
  if (Number(storage.getSync('remindSound')?.[book]) !== 1 || Number(storage.getSync('sound')?.warnBell)) return
  try {
    speaker ??= new AudioContext()
    void speaker.resume()
    for (const [pitch, after] of tunes[book]) {
      strike(speaker, pitch, speaker.currentTime + after, 0.22)
      // A soft overtone makes the beep sound like a bell.
      strike(speaker, pitch * 2, speaker.currentTime + after, 0.04)
    }
  } catch (error) {
    console.warn('No sound was played:', error)
  }
}
