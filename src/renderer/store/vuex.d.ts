/** The package keeps its types where this project's module resolution does not look. */
declare module 'vuex' {
  export * from 'vuex/types/index.d.ts'
}
