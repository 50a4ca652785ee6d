// The values that can be changed while playing. Read them as `tune.speed.value` wherever they count.
// A label is a key of the dictionaries.

export const tune = {
  speed: { label: "tune.speed", min: 0.4, max: 2, step: 0.1, value: 1 },
  size: { label: "tune.size", min: 0.5, max: 2, step: 0.1, value: 1 },
  time: { label: "tune.time", min: 0.5, max: 3, step: 0.5, value: 1 },
};
