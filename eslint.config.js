import angular from 'angular-eslint';
import { defineConfig, globalIgnores } from 'eslint/config';
import tseslint from 'typescript-eslint';

export default defineConfig(
  globalIgnores(['dist', '.angular', '.cache', 'test-results', 'public', 'src/phone-package']),
  {
    files: ['**/*.ts'],
    extends: [tseslint.configs.recommended],
    rules: {
      '@typescript-eslint/consistent-type-imports': ['error', { fixStyle: 'inline-type-imports' }],
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', varsIgnorePattern: '^_' }],
      eqeqeq: ['error', 'always', { null: 'ignore' }],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      // The scanner's output is called `error` and a payment's `ended`; the DOM's events of those names don't bubble.
      '@angular-eslint/no-output-native': 'off',
    },
  },
  {
    files: ['src/**/*.ts'],
    ignores: ['src/ui/lists/watch-sight.ts'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: 'NewExpression[callee.name="IntersectionObserver"]',
          message: 'Use watchSight(): of several changes in one call only the last is true.',
        },
      ],
    },
  },
  {
    files: ['src/**/*.ts'],
    // Whose wishes outlive their page and the app: each keeps them until the outcome is known.
    ignores: [
      'src/**/*.spec.ts',
      'src/session/commands.ts',
      'src/betting/betslip/services/placing/place-bet.service.ts',
      'src/betting/my-bets/payout/payouts.service.ts',
      'src/shop/cash-acceptor/*.service.ts',
    ],
    rules: {
      '@typescript-eslint/no-restricted-imports': [
        'error',
        {
          patterns: [
            {
              group: ['**/core/requests/command'],
              importNames: ['outcome'],
              message: 'Send the command through commands(): no answer gets lost there.',
            },
          ],
        },
      ],
    },
  },
  {
    files: ['**/*.ts'],
    languageOptions: {
      parserOptions: { project: ['tsconfig.spec.json', 'tsconfig.node.json'], tsconfigRootDir: import.meta.dirname },
    },
    rules: { '@typescript-eslint/no-floating-promises': 'error' },
  },
  {
    files: ['src/**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
  },
);
