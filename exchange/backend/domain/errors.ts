/** A business refusal. Its message is shown to the user as it stands. */
export class DomainError extends Error {
  override readonly name = 'DomainError';
  readonly code: string;
  readonly statusCode: number;
  readonly details: unknown;

  constructor(code: string, message: string, statusCode = 400, details?: unknown) {
    super(message);
    this.code = code;
    this.statusCode = statusCode;
    this.details = details;
  }
}

/** Refuses with a `DomainError` unless the condition holds. */
export function invariant(
  condition: unknown,
  code: string,
  message: string,
  statusCode = 400,
  details?: unknown,
): asserts condition {
  if (!condition) throw new DomainError(code, message, statusCode, details);
}

/** Checks a guarded update: when it changed no row, someone else got to the record since it was read. */
export function ensureChanged(changedRows: number, code: string, message: string): void {
  invariant(changedRows > 0, code, message, 409);
}

interface Failure {
  code?: string | undefined;
  message?: string | undefined;
  statusCode?: number | undefined;
  details?: unknown;
}

/** Reads whatever was thrown (a refusal, a host failure, anything) for the fields that it happens to carry. */
export function failureOf(error: unknown): Failure {
  const { code, message, statusCode, details }: { [Field in keyof Failure]?: unknown } = Object(error);
  return {
    code: code ? String(code) : undefined,
    message: message ? String(message) : undefined,
    statusCode: typeof statusCode === 'number' ? statusCode : undefined,
    details,
  };
}
