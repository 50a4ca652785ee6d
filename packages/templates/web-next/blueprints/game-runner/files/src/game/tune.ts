// The values that can be changed while playing. Read them as `tune.speed.value` wherever they count.
// A label is a key of the dictionaries.

export const tune = {
  speed: { label: "tune.speed", min: 0.6, max: 1.6, step: 0.1, value: 1 },
  jump: { label: "tune.jump", min: 0.8, max: 1.4, step: 0.05, value: 1 },
  gap: { label: "tune.gap", min: 0.7, max: 2, step: 0.1, value: 1 },
  lives: { label: "tune.lives", min: 1, max: 8, step: 1, value: 3 },
};
