import angular from 'angular-eslint';
import { defineConfig, globalIgnores } from 'eslint/config';
import tseslint from 'typescript-eslint';

const OBSERVER = {
  selector: 'NewExpression[callee.name="IntersectionObserver"]',
  message: 'Use watchSight(): of several changes in one call only the last is true.',
};

const LOGIN_PATH = String.raw`/user.log(in|out)|check_2fa_token|terminal[^-]login|auth.terminal/`;
const WAYS_IN = [
  'MemberExpression[object.name="userApiUrls"][property.name=/^(login|logout|checkTwoFactor|cashvioLogin)/]',
  `Literal[value=${LOGIN_PATH}]`,
  `TemplateElement[value.raw=${LOGIN_PATH}]`,
  'ImportSpecifier[imported.name=/^(throughDoor|Turns)$/]',
  'CallExpression[callee.property.name="enter"] > .callee > .object:matches([name=/session|authorization/i], [property.name=/session|authorization/i], [arguments.0.name=/Authorization/])',
].map((selector) => ({
  selector,
  message: 'Who is logged in changes at the Door alone: add the way to LoginService.',
}));

const restricted = (...rules) => ({ 'no-restricted-syntax': ['error', ...rules] });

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
      // Outputs may share their names with DOM events that don't bubble, such as the scanner's `error` and a payment's
      // `ended`.
      '@angular-eslint/no-output-native': 'off',
    },
  },
  { files: ['src/**/*.ts'], rules: restricted(OBSERVER, ...WAYS_IN) },
  { files: ['src/ui/lists/watch-sight.ts'], rules: restricted(...WAYS_IN) },
  {
    files: [
      'src/session/door/*.ts',
      'src/session/login.service.ts',
      'src/session/terminal-authorization.service.ts',
      'src/core/requests/user-api-urls.ts',
      'src/**/*.spec.ts',
    ],
    rules: restricted(OBSERVER),
  },
  {
    files: ['src/**/*.ts'],
    // These files may send commands (requests that change something on the server) without `commands()`. Most of them
    // must keep track of a command across a restart of the app, which `commands()` can't do.
    ignores: [
      'src/**/*.spec.ts',
      'src/session/commands.ts',
      // Sends logins without `commands()`, because `commands()` can't cancel a login when the player closes the dialog.
      'src/session/door/door.service.ts',
      'src/session/terminal-authorization.service.ts',
      'src/betting/betslip/services/placing/bet-sender.service.ts',
      'src/betting/my-bets/payout/payouts.service.ts',
      'src/shop/cash-acceptor/*.service.ts',
      // Requests SMS codes. A newly typed phone number must cancel the request for the previous one, which `commands()`
      // can't do.
      'src/account/settings/profile/telephone-check.ts',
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
