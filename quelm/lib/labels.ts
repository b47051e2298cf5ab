export type Labels = Readonly<Record<string, string>>;

/** The service may know codes that a table does not: those are shown as they come, or as `unknown`. */
export const labelOf = (labels: Labels, code: string, unknown = code) =>
  (Object.hasOwn(labels, code) && labels[code]) || unknown;
