// The values that can be changed while playing. Read them as `tune.speed.value` wherever they count.

export const tune = {
  speed: { label: "Speed", min: 0.4, max: 2, step: 0.1, value: 1 },
  size: { label: "Size", min: 0.5, max: 2, step: 0.1, value: 1 },
  time: { label: "Time", min: 0.5, max: 3, step: 0.5, value: 1 },
};
