// The values that can be changed while playing. Read them as `tune.speed.value` wherever they count.

export const tune = {
  speed: { label: "Speed", min: 0.4, max: 2, step: 0.1, value: 1 },
};
