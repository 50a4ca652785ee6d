// Sounds are made on the spot: there are no files to load.

let speaker: AudioContext | undefined;
let isOn = true;

/** Browsers allow sound only after a tap or a key, so each round begins with this. */
export function wakeSound(): void {
  speaker ??= new AudioContext();
  if (speaker.state === "suspended") void speaker.resume();
}

export function switchSound(on: boolean): void {
  isOn = on;
}

interface Tone {
  /** The pitch it slides to. */
  to?: number;
  seconds?: number;
  /** Seconds until it begins. */
  after?: number;
  wave?: OscillatorType;
  volume?: number;
}

export function tone(
  pitch: number,
  { to = pitch, seconds = 0.15, after = 0, wave = "sine", volume = 0.15 }: Tone = {},
): void {
  if (!isOn || speaker?.state !== "running") return;
  const start = speaker.currentTime + after;
  const voice = new OscillatorNode(speaker, { type: wave });
  const loudness = new GainNode(speaker, { gain: 0 });
  voice.frequency.setValueAtTime(pitch, start).exponentialRampToValueAtTime(to, start + seconds);
  loudness.gain.setValueAtTime(0, start).linearRampToValueAtTime(volume, start + 0.005);
  loudness.gain.exponentialRampToValueAtTime(0.001, start + seconds);
  voice.connect(loudness).connect(speaker.destination);
  voice.start(start);
  voice.stop(start + seconds);
}

/** The pitch of a step on a five-note scale, on which any notes sound well together. */
export const note = (step: number): number =>
  392 * 2 ** (Math.floor(step / 5) + [0, 2, 4, 7, 9][step % 5] / 12);

function tune(steps: number[], gap: number): void {
  for (const [index, step] of steps.entries())
    tone(note(step), { after: index * gap, seconds: 0.3, wave: "triangle" });
}

export const sounds = {
  /** Climbs with a streak. */
  good: (streak = 0) => tone(note(Math.min(streak, 11)), { seconds: 0.25, wave: "triangle" }),
  tick: () => tone(520, { to: 340, seconds: 0.06, volume: 0.1 }),
  hurt: () => tone(170, { to: 45, seconds: 0.35, wave: "sawtooth", volume: 0.12 }),
  cheer: () => tune([3, 5, 7, 8, 10], 0.07),
  over: () => tune([4, 3, 1, 0], 0.15),
};
