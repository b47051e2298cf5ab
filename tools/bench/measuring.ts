export interface Finding {
  what: string;
  measured: string;
  /** A ratio and the most that it should be; a figure that is only reported has neither. */
  ratio?: number;
  limit?: number;
}

export function median(values: number[]): number {
  return values.toSorted((left, right) => left - right)[Math.floor(values.length / 2)] ?? Number.NaN;
}

export function time(run: () => unknown): number {
  const start = performance.now();
  run();
  return performance.now() - start;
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

export function tableRow({ what, measured, ratio, limit }: Finding): string {
  if (ratio === undefined || limit === undefined) return `| ${what} | ${measured} | | |`;
  return `| ${what} | ${measured} | ${ratio.toPrecision(3)} | ${limit}${ratio > limit ? ', missed' : ''} |`;
}
