/**
 * The stand-in's own settings and test switches, changed through its control calls. A new switch needs just its line
 * here.
 */
export const standardSwitches = () => ({
  /** Off: the services don't support idempotency keys, and pages opened from then on are configured for that. */
  idempotencyKeys: true,
  /** Refuses devices that the operator hasn't approved. */
  refuseUnknownDevices: false,
  /** The app's newest version, as the site reports it to running apps; null = the version of this build. */
  publishedVersion: null as string | null,
  /** Breaks off the download of the phone app's update package half-way. */
  failPackage: false,
  /** Sends pending limit increases and a reality check in one balance answer. */
  limitsWithRealityCheck: false,
  /** Milliseconds before each answer about the offer or the site, as on a slow line. */
  readTime: 0,
});

export type Switches = ReturnType<typeof standardSwitches>;
