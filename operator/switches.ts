/** Switches that change how the stand-in server behaves. Tests set them through `/control/switches`. */
export const standardSwitches = () => ({
  /** Whether the services support idempotency keys. Pages that are already open keep the previous setting. */
  idempotencyKeys: true,
  /** Refuses devices that the operator hasn't approved. */
  refuseUnknownDevices: false,
  /** The latest version of the app, as the site reports it to running apps. null = the version of this build. */
  publishedVersion: null as string | null,
  /** Interrupts the download of the phone app's update package half-way. */
  failPackage: false,
  /**
   * Sends a reality check together with raised limits, in one balance response. By default, the reality check comes
   * only after the player has confirmed or refused the raised limits.
   */
  limitsWithRealityCheck: false,
  /** Delay in ms for every GET request to the sportsbook or the site, to simulate a slow connection. */
  readTime: 0,
});

export type Switches = ReturnType<typeof standardSwitches>;
