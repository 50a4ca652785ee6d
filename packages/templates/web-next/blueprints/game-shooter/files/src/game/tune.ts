// The values that can be changed while playing. Read them as `tune.speed.value` wherever they count.
// A label is a key of the dictionaries.

export const tune = {
  speed: { label: "tune.speed", min: 0.5, max: 2, step: 0.1, value: 1 },
  shots: { label: "tune.shots", min: 2, max: 10, step: 1, value: 6 },
  triple: { label: "tune.triple", min: 2, max: 20, step: 1, value: 6 },
  lives: { label: "tune.lives", min: 1, max: 8, step: 1, value: 3 },
};
