/*
 * Sets the lint rules for the app, its sandbox and its walks: shared rules first, then narrower
 * blocks for some of the files. ESLint merges the blocks that match a file in their order, and
 * where two set the same rule, the options of the later one replace the earlier ones whole. The
 * lists and selectors at the top feed these blocks.
 */
import js from '@eslint/js'
import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import { defineConfig } from 'eslint/config'
import globals from 'globals'
import ts from 'typescript-eslint'

/** Names that every browser window has: code that forgot its import would call these instead. */
const hostDoesThis = [
  'alert',
  'close',
  'confirm',
  'fetch',
  'history',
  'localStorage',
  'name',
  'open',
  'sessionStorage',
  'WebSocket',
]

/** Parts of Vant that the host wraps, so that a page shows one notice at a time. */
const notices = [
  'showToast',
  'showLoadingToast',
  'showSuccessToast',
  'showFailToast',
  'closeToast',
  'showDialog',
  'showConfirmDialog',
]

/** Verbs of work that takes a while: the compiler misses a forgotten `await` only behind "!". */
const deeds =
  'ask|change|checkContent|confirm|delete|load|publish|receive|remove|request|save|send|show|submit|subscribe|toggle|withLoading|write'
/**
 * The lookahead ends the verb where a lower-case letter would go on: `!save()` and `!saveCard()`
 * match, `!saved()` does not. A method call such as `!api.save()` does not match either, since its
 * callee is no plain name.
 */
const unawaited = {
  selector: `UnaryExpression[operator="!"] > CallExpression[callee.name=/^(${deeds})(?![a-z])/]`,
  message: 'This is never true: `await` the answer.',
}

/**
 * Becomes three selectors joined by commas. `Program >` holds them to the top level: `await
 * load()` and `const a = await load()` match there, while the same lines inside a function do not.
 */
const topAwaits = [
  'ExpressionStatement',
  'ExpressionStatement > AssignmentExpression',
  'VariableDeclaration > VariableDeclarator',
]
  .map((place) => `Program > ${place} > AwaitExpression`)
  .join(', ')

/**
 * The first entry holds nothing but `ignores`, so it leaves these folders out for all blocks.
 * Prettier has to follow the presets, because it switches off their formatting rules. The Vue
 * block repeats `unawaited`, or its own `no-restricted-syntax` would drop that check. Globals are
 * merged name by name, so the last block adds Node's to the browser's.
 */
export default defineConfig(
  { ignores: ['dist', 'dist-server'] },
  js.configs.recommended,
  ts.configs.recommended,
  vue.configs['flat/recommended'],
  prettier,
  {
    linterOptions: { reportUnusedDisableDirectives: 'error' },
    languageOptions: { globals: globals.browser },
    rules: {
      eqeqeq: ['error', 'smart'],
      'no-restricted-syntax': ['error', unawaited],
      '@typescript-eslint/no-empty-object-type': ['error', { allowInterfaces: 'always' }],
      '@typescript-eslint/no-unused-expressions': ['error', { allowShortCircuit: true, allowTernary: true }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
    },
  },
  {
    files: ['**/*.vue'],
    languageOptions: { parserOptions: { parser: ts.parser } },
    rules: {
      'no-restricted-syntax': [
        'error',
        unawaited,
        { selector: topAwaits, message: 'A page that waits in its setup never shows: load in a function.' },
      ],
      'vue/attributes-order': 'off',
      'vue/block-lang': ['error', { script: { lang: 'ts' } }],
      'vue/multi-word-component-names': 'off',
      'vue/no-mutating-props': ['error', { shallowOnly: true }], // cards change the record that their list shares with them
      'vue/no-restricted-html-elements': [
        'error',
        ...['VanPopup', 'VanDialog', 'VanActionSheet', 'VanImagePreview'].map((element) => ({
          element,
          message: 'Take a Sheet or an ActionSheet, which the back key closes.',
        })),
      ],
      'vue/no-undef-components': ['error', { ignorePatterns: ['^[Vv]an-?[A-Z]?'] }],
      'vue/no-unused-emit-declarations': 'error',
      'vue/no-v-html': 'error',
      'vue/require-default-prop': 'off',
    },
  },
  {
    files: ['src/**'],
    rules: { 'no-console': ['error', { allow: ['warn', 'error'] }] },
  },
  {
    files: ['src/{app,features,components,records,utils}/**'],
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-globals': [
        'error',
        ...hostDoesThis.map((name) => ({
          name,
          message: `Import it: \`${name}\` of the window is the host's business.`,
        })),
      ],
      'no-restricted-imports': [
        'error',
        {
          paths: ['vant', 'vant/es'].map((name) => ({
            name,
            importNames: notices,
            message: 'The host shows notices.',
          })),
        },
      ],
    },
  },
  {
    files: ['e2e/**'],
    rules: { 'no-empty-pattern': ['error', { allowObjectPatternsAsParameters: true }] }, // Playwright wants them
  },
  {
    files: ['sandbox/**', '**/*.test.ts'],
    rules: { '@typescript-eslint/no-explicit-any': 'off' },
  },
  {
    files: ['**/*.{js,mjs}', '*.config.ts', 'e2e/**', 'sandbox/**'],
    languageOptions: { globals: globals.node },
  },
)
