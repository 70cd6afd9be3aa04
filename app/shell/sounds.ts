import { storage } from './storage'

/** Each note: its pitch in Hz, and the second at which it is struck. */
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
 * The chime of a habit's check-in or a target's step, if its switch under 提醒与声音 and the account's bell are
 * on. Call it in the tap itself, before any `await`: phones keep silent otherwise.
 */
export function playSound(book: keyof typeof tunes) {
  if (Number(storage.getSync('remindSound')?.[book]) !== 1 || Number(storage.getSync('sound')?.warnBell)) return
  try {
    speaker ??= new AudioContext()
    void speaker.resume()
    for (const [pitch, after] of tunes[book]) {
      strike(speaker, pitch, speaker.currentTime + after, 0.22)
      // A soft overtone makes a bell of a beep.
      strike(speaker, pitch * 2, speaker.currentTime + after, 0.04)
    }
  } catch (error) {
    console.warn('No sound was played:', error)
  }
}
