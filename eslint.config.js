import js from '@eslint/js'
import { createTypeScriptImportResolver } from 'eslint-import-resolver-typescript'
import { importX } from 'eslint-plugin-import-x'
import vue from 'eslint-plugin-vue'
import globals from 'globals'
import ts from 'typescript-eslint'

/** Who may import whom: `[folder, folders that it must not import from]`. */
const borders = [
  [
    'src/shell',
    ['src/main', 'src/renderer', 'src/harbex', 'src/lib', 'src/zelplayerui', 'src/i18n', 'src/constants'],
  ],
  [
    'src/harbex',
    ['src/main', 'src/renderer', 'src/shell', 'src/lib', 'src/zelplayerui', 'src/i18n', 'src/constants'],
  ],
  ['src/zelplayerui', ['src/main', 'src/renderer', 'src/shell', 'src/harbex', 'src/i18n', 'src/constants']],
  [
    'src/brisol',
    ['src/main', 'src/renderer', 'src/shell', 'src/harbex', 'src/zelplayerui', 'src/i18n', 'src/constants'],
  ],
  ['src/i18n', ['src/main', 'src/renderer', 'src/shell', 'src/harbex', 'src/lib', 'src/zelplayerui']],
  ['src/constants', ['src/main', 'src/renderer', 'src/shell', 'src/harbex', 'src/lib', 'src/zelplayerui']],
  ['src/lib', ['src/main', 'src/renderer', 'src/zelplayerui', 'src/i18n', 'src/constants']],
  ['src/main', ['src/renderer', 'src/zelplayerui', 'src/lib']],
  ['src/renderer', ['src/main', 'src/shell/chromium']],

  // Within the window, from the ground up.
  [
    'src/renderer/{utils,model}/**/*',
    ['src/renderer/business', 'src/renderer/services', 'src/renderer/store', 'src/renderer/components'],
  ],
  ['src/renderer/business', ['src/renderer/services', 'src/renderer/store', 'src/renderer/components']],
  ['src/renderer/store', ['src/renderer/components', 'src/renderer/router', 'src/renderer/root']],
  ['src/renderer/components', ['src/renderer/root']],

  // Within the player, only the adapter and its metrics know the media engine; what is seen reaches the film through its services.
  [
    'src/zelplayerui/{controls,panels,overlays,on-request}/**/*',
    ['src/zelplayerui/engine', 'src/zelplayerui/metrics', 'src/zelplayerui/audio-3d'],
  ],
  ['src/zelplayerui/!(engine|metrics|testing)/**/*', ['src/lib']],
  ['src/zelplayerui/*', ['src/lib']],
  ['src', ['operator']],
  ['operator', ['src']],
]

export default ts.config(
  { ignores: ['build/', '.cache/', 'node_modules/', '**/*.d.ts'] },
  js.configs.recommended,
  ...ts.configs.recommended,
  ...vue.configs['flat/recommended'],
  {
    plugins: { 'import-x': importX },
    settings: {
      'import-x/resolver-next': [
        createTypeScriptImportResolver({
          project: ['tsconfig.node.json', 'tsconfig.window.json'],
          noWarnOnMultipleProjects: true,
        }),
      ],
    },
    languageOptions: { globals: { ...globals.node, ...globals.browser } },
    rules: {
      'import-x/no-restricted-paths': [
        'error',
        {
          basePath: import.meta.dirname,
          zones: borders.map(([target, from]) => ({
            target: `./${target}`,
            from: from.map((folder) => `./${folder}`),
          })),
        },
      ],
      'import-x/no-cycle': 'off',
      'no-undef': 'off',
      '@typescript-eslint/consistent-type-imports': 'error',
    },
  },
  {
    files: ['**/*.ts', '**/*.vue'],
    languageOptions: {
      parserOptions: {
        parser: ts.parser,
        project: ['tsconfig.node.json', 'tsconfig.window.json', 'tsconfig.test.json'],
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
    files: ['src/**/*.ts'],
    ignores: ['**/*.test.ts', '**/testing/**'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'CallExpression[callee.name=/^rm(Sync)?$/] > ObjectExpression > Property[key.name="recursive"]',
          message: 'This follows links that others put in its way. Use `removeDir`.',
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
      'no-restricted-syntax': [
        'error',
        {
          selector: 'MemberExpression[object.name="window"][property.name="shell"]',
          message: 'Ask RemoteService, DiskService, JexIpcRenderer or the log.',
        },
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
