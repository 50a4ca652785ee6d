/*
 * Checks a chart's data and gives the drawing code its type from the same schema. A series may
 * have fewer values than there are labels.
 */
import { z } from 'zod';

export const chartSchema = z.object({
  type: z
    .enum(['bar', 'line', 'pie'])
    .describe('bar = columns, line = trend, pie = share of a whole (one series only)'),
  title: z.string().optional(),
  labels: z.array(z.string()).describe('Category labels (x axis / pie slices)'),
  series: z
    .array(z.object({ name: z.string(), values: z.array(z.number()) }))
    .min(1)
    .describe('One or more data series, each with one value per label'),
});

export type ChartRequest = z.infer<typeof chartSchema>;
