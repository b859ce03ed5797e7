/** Imports point one way: ground ← store ← core ← shared ← features ← mobile-app. */
const ground = '^src/(environments|native|modules/shared/(models|enums))/';
const store = '^src/store/';
const core = '^src/modules/core/';
const shared = '^src/modules/shared/';
/**
 * The lookahead takes every folder under modules except core and shared, so a new feature folder
 * comes under the feature rules without an edit here.
 */
const features = '^src/modules/(?!core/|shared/)';
const app = '^src/mobile-app/';

/**
 * Builds one rule that forbids imports from a layer into the given paths. Ground files are exempt
 * as targets, because models and enums lie inside the shared folder: without pathNot, a store file
 * that imports src/modules/shared/enums/x.ts would break the store rule. The shared rule passes
 * ground as fromNot for the same reason, since those files already fall under the stricter ground
 * rule.
 */
const layer = (name, from, to, fromNot = []) => ({
  name,
  severity: 'error',
  // Tests may put a real neighbour in place of a fake.
  from: { path: from, pathNot: ['[.]spec[.]ts$', ...fromNot] },
  to: { path: to, pathNot: ground },
});

/** @type {import('dependency-cruiser').IConfiguration} */
module.exports = {
  forbidden: [
    {
      name: 'no-cycles',
      comment: 'Put the types in a file of their own, or hand the look-up over at run time.',
      severity: 'error',
      from: {},
      to: { circular: true },
    },
    layer('ground-imports-nothing-above', ground, '^src/'),
    layer('store-below-core', store, [core, shared, features, app]),
    layer('core-below-shared', core, [shared, features, app]),
    layer('shared-below-features', shared, [features, app], [ground]),
    layer('features-below-app', features, app),
    {
      name: 'operator-apart-from-app',
      comment: 'The stand-in server shares the record types and lists of names only.',
      severity: 'error',
      from: { path: '^(operator|e2e)/' },
      to: { path: '^src/', pathNot: ground },
    },
    {
      name: 'app-apart-from-operator',
      severity: 'error',
      from: { path: '^src/' },
      to: { path: '^(operator|e2e|tools)/' },
    },
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    tsPreCompilationDeps: true,
    enhancedResolveOptions: { exportsFields: ['exports'], conditionNames: ['import', 'types', 'default'] },
  },
};
