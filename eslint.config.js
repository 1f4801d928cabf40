import js from '@eslint/js'
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript'
import { importX } from 'eslint-plugin-import-x'
import vue from 'eslint-plugin-vue'
import globals from 'globals'
import ts from 'typescript-eslint'

/** What makes this application out of the parts that know nothing of it. */
const application = ['constants', 'i18n', 'configuration.ts', 'ipcevents.ts']

/** What each part of `src` may use of the others. Further files in `src` itself know none of these, and serve all. */
const parts = {
  shell: [],
  harbex: [],
  lib: ['harbex'],
  brisol: ['lib'],
  zelplayerui: ['brisol', 'lib'],
  constants: [],
  i18n: [],
  'configuration.ts': ['constants'],
  'ipcevents.ts': ['constants', 'configuration.ts'],
  main: ['shell', 'harbex', ...application],
  renderer: ['shell', 'harbex', 'lib', 'brisol', 'zelplayerui', ...application],
}

/** The window from the ground up: each part may use those before it. */
const floors = [
  'images',
  'styles',
  'directives',
  'utils',
  'model',
  'events.ts',
  'routes.ts',
  'business',
  'services',
  'store',
  'composables',
  'components',
  'router',
  'root',
]

const names = Object.keys(parts)
const within = (folder, paths) => paths.map((path) => `./${folder}/${path}`)

/** The local operator is a program of its own, also for its tests. */
const apart = [
  { target: './src', from: './operator' },
  { target: './operator', from: './src' },
]

/** Zones: what lies in `target` must not import what lies in `from`, but for the paths in `except`. */
const borders = [
  ...apart,
  ...names.map((name) => ({
    target: `./src/${name}`,
    from: within(
      'src',
      names.filter((other) => other !== name && !parts[name].includes(other)),
    ),
  })),
  { target: './src/!(configuration|ipcevents).ts', from: within('src', names) },
  { target: './src/renderer', from: './src/shell/chromium' },
  { target: './src', from: './src/**/testing/**' },

  ...floors.map((name, floor) => ({
    target: `./src/renderer/${name}`,
    from: './src/renderer',
    except: floors.slice(0, floor + 1),
  })),
  {
    target: within('src/renderer', ['composables', 'components']),
    from: within('src/renderer/business', ['servicePlatform', 'http', 'authentication']),
    except: ['logger'],
    message: 'Screens and dialogs reach the operator through the store.',
  },

  // Within the player, only the adapter and its metrics know the media engine; what is seen reaches the film through its services.
  {
    target: within('src/zelplayerui', ['controls', 'panels', 'overlays', 'on-request']),
    from: within('src/zelplayerui', ['engine', 'metrics', 'audio-3d']),
  },
  { target: ['./src/zelplayerui/!(engine|metrics|testing)/**/*', './src/zelplayerui/*'], from: './src/lib' },
]

const vueParser = vue.configs['flat/base'].find(({ files }) => files).languageOptions.parser

export default ts.config(
  { ignores: ['build/', '.cache/', 'node_modules/', '**/*.d.ts'] },
  js.configs.recommended,
  ...ts.configs.recommended,
  ...vue.configs['flat/recommended'],
  {
    plugins: { 'import-x': importX },
    settings: {
      'import-x/extensions': ['.ts', '.vue', '.mjs', '.js'],
      'import-x/parsers-next': [
        { parser: ts.parser, extensions: ['.ts'] },
        { parser: vueParser, extensions: ['.vue'] },
      ],
      'import-x/resolver-next': [createTypeScriptImportResolver({ project: 'tsconfig.lint.json' })],
    },
    languageOptions: { globals: { ...globals.node, ...globals.browser } },
    rules: {
      'import-x/no-restricted-paths': ['error', { basePath: import.meta.dirname, zones: borders }],
      // A part that is loaded on demand may use those that ask for it.
      'import-x/no-cycle': [
        'error',
        { includeTypes: true, allowUnsafeDynamicCyclicDependency: true, ignoreExternal: true },
      ],
      'no-undef': 'off',
      '@typescript-eslint/consistent-type-imports': 'error',
    },
  },
  {
    // The compiler looks for what is missing in all other files.
    files: ['**/*.mjs', '**/*.js'],
    rules: { 'no-undef': 'error' },
  },
  {
    files: ['**/*.ts', '**/*.vue'],
    languageOptions: {
      parserOptions: {
        parser: ts.parser,
        project: 'tsconfig.lint.json',
        extraFileExtensions: ['.vue'],
        tsconfigRootDir: import.meta.dirname,
      },
    },
    rules: {
      '@typescript-eslint/no-explicit-any': 'error',
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }],
      '@typescript-eslint/switch-exhaustiveness-check': [
        'error',
        { considerDefaultExhaustiveForUnions: true },
      ],
    },
  },
  {
    // What is never shipped may use all that is.
    files: ['**/*.test.ts', '**/testing/**', 'src/renderer/gallery/**', 'src/zelplayerui/host/**'],
    rules: {
      'import-x/no-restricted-paths': ['error', { basePath: import.meta.dirname, zones: apart }],
    },
  },
  {
    files: ['src/**/*.ts'],
    ignores: ['**/*.test.ts', '**/testing/**'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: 'Identifier[name=/^rm(Sync)?$/]',
          message: 'This follows links that others put in its way. Use `removeFile` or `removeDir`.',
        },
      ],
    },
  },
  {
    // The rest of the window reaches the main process and the machine through these.
    files: ['src/renderer/**'],
    ignores: [
      'src/renderer/business/remote/{JexIpcRenderer,RemoteService}.ts',
      'src/renderer/utils/{DiskService,log}.ts',
      'src/renderer/splash/**',
      '**/*.test.ts',
    ],
    rules: {
      'no-restricted-properties': [
        'error',
        ...['window', 'globalThis'].map((object) => ({
          object,
          property: 'shell',
          message: 'Ask RemoteService, DiskService, JexIpcRenderer or the log.',
        })),
      ],
    },
  },
  {
    files: ['**/*.vue'],
    rules: {
      // A type may have the name of its constant, as in other files; the compiler checks it.
      'no-redeclare': 'off',
      // Layout is the formatter's business.
      'vue/max-attributes-per-line': 'off',
      'vue/singleline-html-element-content-newline': 'off',
      'vue/multiline-html-element-content-newline': 'off',
      'vue/html-self-closing': 'off',
      'vue/html-indent': 'off',
      'vue/html-closing-bracket-newline': 'off',
      // The type says which props may be missing.
      'vue/require-default-prop': 'off',
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      'vue/component-api-style': ['error', ['script-setup']],
      'vue/no-v-html': 'error',
    },
  },
)
