import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'
import layers from './eslint.layers.js'

const WITH_FORM = 'Program:has(ImportSpecifier[imported.name="FormButtons"])'
const FIND_BY_ID = 'CallExpression[callee.property.name="findOne"][arguments.0.type!="ObjectExpression"]'
const DATES = 'Use the functions of core/helpers/dateTime, or datesIn() on the server.'

const SPREAD_LITERAL = {
  selector: 'ObjectExpression > SpreadElement > ObjectExpression',
  message: 'List the fields directly. TypeScript does not report misspelled fields in a spread object.',
}

export default tseslint.config(
  { ignores: ['node_modules', 'dist', '.data', '.cache', 'public'] },
  ...tseslint.configs.recommended,
  ...vue.configs['flat/recommended'],
  prettier,
  { rules: { 'no-restricted-syntax': ['error', SPREAD_LITERAL] } },
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: tseslint.parser } } },
  {
    files: ['src/**/*.{ts,vue}'],
    plugins: { imports: { rules: { layers } } },
    rules: {
      'imports/layers': 'error',
      // The page only uses the types of the contract. The checks would add zod to its code.
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          paths: [{ name: 'zod', message: 'The page must not load zod. Use the types of the contract.' }],
          patterns: [
            {
              group: ['@/both/contract', '@/both/contract/*'],
              message: 'Use "import type".',
              allowTypeImports: true,
            },
          ],
        },
      ],
      'no-restricted-globals': [
        'error',
        { name: 'alert', message: 'Use alertMessage() of the kit.' },
        { name: 'confirm', message: 'Use confirm() of the kit.' },
      ],
      'no-restricted-syntax': [
        'error',
        SPREAD_LITERAL,
        {
          selector: 'Literal[regex.pattern=/\\(\\?<[=!]/]',
          message: 'Before iOS 16.4, a script with a look-behind does not load at all.',
        },
        {
          selector: 'Program > ExpressionStatement > AwaitExpression, Program > * > * > AwaitExpression.init',
          message:
            'In Safari, modules that import a file with a top-level await may never run. Use a function.',
        },
        {
          selector: `${WITH_FORM} CallExpression[callee.name="computed"] > :function > :matches(${FIND_BY_ID}.body, ConditionalExpression.body > ${FIND_BY_ID})`,
          message:
            'Another user may delete the document while this form edits it. Use useOpenedDocument() of the kit.',
        },
      ],
    },
  },
  {
    files: ['server/**/*.ts'],
    ignores: ['**/*.test.ts', 'server/rights/strangers/**'],
    plugins: { imports: { rules: { layers } } },
    rules: { 'imports/layers': 'error' },
  },
  {
    files: ['src/both/**', 'src/**/*.test.ts'],
    rules: { '@typescript-eslint/no-restricted-imports': 'off' },
  },
  {
    files: ['src/**/*.test.ts'],
    rules: { 'imports/layers': 'off', 'no-restricted-syntax': ['error', SPREAD_LITERAL] },
  },
  {
    rules: {
      'vue/multi-word-component-names': 'off',
      'vue/component-definition-name-casing': 'off',
      'vue/component-name-in-template-casing': ['error', 'PascalCase', { registeredComponentsOnly: false }],
      'vue/require-default-prop': 'off',
      'vue/no-v-html': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      eqeqeq: ['error', 'smart'],
      'no-restricted-properties': [
        'error',
        ...['toLocaleDateString', 'toLocaleTimeString'].map(property => ({ property, message: DATES })),
      ],
      'no-console': 'off',
    },
  },
)
