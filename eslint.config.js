/*
 * Tells ESLint what to demand: the recommended rules for TypeScript and Vue first, then the
 * project's own bans for certain folders, then rules for all files. For a file that several
 * entries match, the later one wins, and the options of a rule are replaced, not joined.
 * `no-restricted-syntax` can therefore stand twice only because one entry covers src and the other
 * server.
 */
import vue from 'eslint-plugin-vue'
import ts from 'typescript-eslint'
import noCircles from './scripts/noCircles.js'

/**
 * An entry with nothing but `ignores` takes those paths out of the whole run; beside `files`, it
 * only narrows that entry. The ledger's ban goes by names: `db.update(accountMonth)` is reported,
 * the same table under another name isn't. `eqeqeq` still lets `x == null` pass, which covers
 * undefined too.
 */
export default ts.config(
  { ignores: ['dist/', 'data/', 'backups/', 'node_modules/', 'test-results/', 'src/components.d.ts'] },
  ...ts.configs.recommended,
  ...vue.configs['flat/essential'],
  { files: ['**/*.vue'], languageOptions: { parserOptions: { parser: ts.parser } } },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['**/*.test.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        ...[
          'MemberExpression[property.name=/^(findLastIndex|toReversed|toSpliced|replaceChildren|groupBy|randomUUID|withResolvers)$/]',
          'CallExpression[callee.name="structuredClone"]',
          'Literal[regex.pattern=/\\(\\?<[=!]/]',
        ].map((selector) => ({ selector, message: 'Older phones lack it: see src/app/olderPhones.ts.' })),
      ],
    },
  },
  {
    files: ['src/**/*.{ts,vue}'],
    ignores: ['src/api/**', '**/*.test.ts'],
    rules: {
      'no-restricted-imports': [
        'error',
        { paths: [{ name: '@/api/request', importNames: ['request'], message: 'What the server is asked stands in src/api.' }] },
      ],
    },
  },
  {
    files: ['server/**/*.ts'],
    ignores: ['server/books/ledger/**', 'server/db/demo/**', 'server/testing/**', '**/*.test.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'CallExpression[callee.property.name=/^(insert|update|delete)$/][arguments.0.name=/^(accountBalance|balanceLink|accountMonth)$/]',
          message: 'Only the ledger changes money: see server/books/ledger.',
        },
      ],
    },
  },
  { files: ['{src,server}/**/*.{ts,vue}'], plugins: { own: { rules: { 'no-circles': noCircles } } }, rules: { 'own/no-circles': 'error' } },
  {
    rules: {
      'vue/multi-word-component-names': 'off',
      'vue/no-v-html': 'error',
      'no-restricted-properties': ['error', { property: 'innerHTML', message: 'Text from records is text.' }],
      eqeqeq: ['error', 'always', { null: 'ignore' }],
      '@typescript-eslint/no-explicit-any': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_', ignoreRestSiblings: true }],
    },
  },
)
