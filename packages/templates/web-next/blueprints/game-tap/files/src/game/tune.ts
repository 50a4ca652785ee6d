// The values that can be changed while playing. Read them as `tune.speed.value` wherever they count.
// A label is a key of the dictionaries.

export const tune = {
  speed: { label: "tune.speed", min: 0.5, max: 1.8, step: 0.1, value: 1 },
  zone: { label: "tune.zone", min: 0.5, max: 1.6, step: 0.1, value: 1 },
  lives: { label: "tune.lives", min: 1, max: 8, step: 1, value: 3 },
};
