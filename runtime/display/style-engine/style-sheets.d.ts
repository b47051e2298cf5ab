/** A style sheet imported by a script is compiled to its rule table at build time. */
declare module '*.css' {
  export const styleRules: import('./style-rule.ts').StyleRule[];
}
