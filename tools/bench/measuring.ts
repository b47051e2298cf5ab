export interface Finding {
  what: string;
  measured: string;
  /** A ratio and the most that it should be; a figure that is only reported has neither. */
  ratio?: number;
  limit?: number;
  /** The measurement did not come to its end, as when the engine runs out of memory. */
  failed?: boolean;
}

export function median(values: number[]): number {
  return values.toSorted((left, right) => left - right)[Math.floor(values.length / 2)] ?? Number.NaN;
}

export function time(run: () => unknown): number {
  const start = performance.now();
  run();
  return performance.now() - start;
}

/** The medians of a pair of figures that are measured together, round after round. */
export async function medians(rounds: number, measure: () => Promise<[number, number]>): Promise<[number, number]> {
  const pairs: [number, number][] = [];
  while (pairs.length < rounds) pairs.push(await measure());
  return [median(pairs.map(([first]) => first)), median(pairs.map(([, second]) => second))];
}

/** The median milliseconds of each task. They take turns, so that a busy machine slows all of them alike. */
export function medianTimes<Tasks extends (() => unknown)[]>(rounds: number, ...tasks: Tasks) {
  const samples = Array.from({ length: rounds }, () => tasks.map(time));
  const medians = tasks.map((_, task) => median(samples.map((round) => round[task] ?? Number.NaN)));
  return medians as { [Index in keyof Tasks]: number };
}

export const milliseconds = (value: number) => `${Number(value.toPrecision(3))} ms`;

export const mebibytes = (bytes: number) => `${(bytes / 2 ** 20).toFixed(1)} MiB`;

export function compared(what: string, [value, base]: [number, number], limit: number, unit = milliseconds): Finding {
  return { what, measured: `${unit(value)} against ${unit(base)}`, ratio: value / base, limit };
}

/** A row whose measurement fails is missed, and the run goes on. */
export async function attempted(what: string, measure: (what: string) => Promise<Finding>): Promise<Finding> {
  try {
    return await measure(what);
  } catch (error) {
    return { what, measured: String(error).split('\n', 1).join(), failed: true };
  }
}

export function tableRow({ what, measured, ratio, limit, failed }: Finding): string {
  if (failed) return `| ${what} | ${measured} | | missed |`;
  if (ratio === undefined || limit === undefined) return `| ${what} | ${measured} | | |`;
  return `| ${what} | ${measured} | ${ratio.toPrecision(3)} | ${limit}${ratio > limit ? ', missed' : ''} |`;
}
