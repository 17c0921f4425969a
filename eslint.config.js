import prettier from 'eslint-config-prettier'
import vue from 'eslint-plugin-vue'
import tseslint from 'typescript-eslint'
import rooms from './eslint.rooms.js'

const WITH_FORM = 'Program:has(ImportSpecifier[imported.name="FormButtons"])'
const FOUND = 'CallExpression[callee.property.name="findOne"][arguments.0.type!="ObjectExpression"]'
const DATES = 'Dates have one short and one long form: use core/helpers/dateTime, on the server datesIn().'

export default tseslint.config(
  { ignores: ['node_modules', 'dist', '.data', '.cache', 'public'] },
  ...tseslint.configs.recommended,
  ...vue.configs['flat/recommended'],
  prettier,
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: tseslint.parser } } },
  {
    files: ['src/**/*.{ts,vue}'],
    plugins: { house: { rules: { rooms } } },
    rules: {
      'house/rooms': 'error',
      // The page takes the contract's types; its checks belong to the server.
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          paths: [{ name: 'zod', message: 'The page knows the contract by its types only.' }],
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
        {
          selector: 'Literal[regex.pattern=/\\(\\?<[=!]/]',
          message: 'Before iOS 16.4, a look-behind keeps the whole script from loading.',
        },
        {
          selector: 'Program > ExpressionStatement > AwaitExpression, Program > * > * > AwaitExpression.init',
          message:
            'Safari never runs what is imported while a module waits at its top level: use a function.',
        },
        {
          selector: `${WITH_FORM} CallExpression[callee.name="computed"] > :function > :matches(${FOUND}.body, ConditionalExpression.body > ${FOUND})`,
          message:
            'Others may delete it while somebody edits it here: look it up by useOpenedDocument() of the kit.',
        },
      ],
    },
  },
  {
    files: ['server/**/*.ts'],
    ignores: ['**/*.test.ts', 'server/connection/strangers/**'],
    plugins: { house: { rules: { rooms } } },
    rules: { 'house/rooms': 'error' },
  },
  {
    files: ['src/both/**', 'src/**/*.test.ts'],
    rules: { '@typescript-eslint/no-restricted-imports': 'off' },
  },
  {
    files: ['src/**/*.test.ts'],
    rules: { 'house/rooms': 'off', 'no-restricted-syntax': 'off' },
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
