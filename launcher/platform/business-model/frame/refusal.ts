/** A request that the server turns down. The message reaches the user as it stands. */
export class Refusal extends Error {
  constructor(
    message: string,
    readonly status: 400 | 401 | 403 | 404 | 409 = 409,
  ) {
    super(message);
  }
}

export function ensure(condition: unknown, message: string, status?: Refusal['status']): asserts condition {
  if (!condition) throw new Refusal(message, status);
}
