/** The stand-in's own settings and test switches, changed through its control calls. A new one needs just its line. */
export const standardSwitches = () => ({
  /** Off: the services know no `Idempotency-Key`, and pages that are opened from then on are told so. */
  idempotencyKeys: true,
  /** Refuse devices that the operator hasn't released. */
  refuseUnknownDevices: false,
  /** Version named by the version document; none = the build's own. */
  publishedVersion: null as string | null,
  /** Break off the package download half-way. */
  failPackage: false,
  /** Sends pending limit increases and a reality check in one balance answer. */
  limitsWithRealityCheck: false,
  /** Milliseconds before each answer about the offer or the site, as on a slow line. */
  readTime: 0,
});

export type Switches = ReturnType<typeof standardSwitches>;
