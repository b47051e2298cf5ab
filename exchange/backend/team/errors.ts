/** A refusal by the team network. The team routes answer it with its own status, unlike a `DomainError`. */
interface TeamError extends Error {
  code: string;
  statusCode: number;
  /** Only set by the sign-in limit. */
  retryAfterSeconds?: number;
}

export function accessError(code: string, message: string, statusCode: number, retryAfterSeconds = 0): TeamError {
  return Object.assign(new Error(message), { code, statusCode }, retryAfterSeconds ? { retryAfterSeconds } : {});
}

/** Refuses the request unless the condition holds. */
export function ensure(condition: unknown, code: string, message: string, statusCode = 400): asserts condition {
  if (!condition) throw accessError(code, message, statusCode);
}
