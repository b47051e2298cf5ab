import * as linkedom from 'linkedom/worker';

/** The document model's classes, under the types of the standard interfaces that they follow. */
export const dom = linkedom as unknown as typeof globalThis & Pick<typeof linkedom, 'parseHTML'>;

/** Gives every instance of a class these methods and accessors. */
export function extend<Instance, Members>(
  Class: { prototype: Instance },
  members: Members & ThisType<Instance & Members>,
): void {
  Object.defineProperties(Class.prototype, Object.getOwnPropertyDescriptors(members));
}

/** Makes each property mirror the attribute of its name in lower case. */
export function reflectTexts(Class: { prototype: Element }, properties: string[]): void {
  for (const property of properties) {
    const name = property.toLowerCase();
    extend(Class, {
      get [property](): string {
        return this.getAttribute(name) ?? '';
      },
      set [property](value: string) {
        this.setAttribute(name, value);
      },
    });
  }
}

/** Makes each property mirror the presence of the attribute of its name in lower case. */
export function reflectFlags(Class: { prototype: Element }, properties: string[]): void {
  for (const property of properties) {
    const name = property.toLowerCase();
    extend(Class, {
      get [property](): boolean {
        return this.hasAttribute(name);
      },
      set [property](present: boolean) {
        this.toggleAttribute(name, Boolean(present));
      },
    });
  }
}
