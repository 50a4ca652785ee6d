// The values that can be changed while playing. Read them as `tune.time.value` wherever they count.
// A label is a key of the dictionaries.

export const tune = {
  time: { label: "tune.time", min: 30, max: 120, step: 5, value: 60 },
  peek: { label: "tune.peek", min: 0, max: 5, step: 0.5, value: 1.5 },
  hurry: { label: "tune.hurry", min: 0, max: 20, step: 1, value: 10 },
};
