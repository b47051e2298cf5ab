declare const encoded: unique symbol;

/** JSON text that remembers, for the compiler only, what it holds. */
export type JsonText<Value> = string & { readonly [encoded]: Value };

/** What a `JsonText` holds. */
export type Decoded<Text> = Text extends JsonText<infer Value> ? Value : never;

export const jsonText = <Value>(value: Value) => JSON.stringify(value) as JsonText<Value>;
