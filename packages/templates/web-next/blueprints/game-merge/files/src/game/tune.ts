// The values that can be changed while playing. Read them as `tune.fall.value` wherever they count.
// A label is a key of the dictionaries.

export const tune = {
  fall: { label: "tune.fall", min: 0.5, max: 2, step: 0.1, value: 1 },
  kinds: { label: "tune.kinds", min: 1, max: 5, step: 1, value: 3 },
  harder: { label: "tune.harder", min: 10, max: 60, step: 5, value: 20 },
};
