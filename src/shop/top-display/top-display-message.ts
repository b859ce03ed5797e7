/** A message from one of a terminal's displays to the other. */
export interface TopDisplayMessage {
  action: TopDisplayAction | 'couponSummary';
  data?: object;
}

export const TopDisplayAction = {
  CAROUSEL: 'carousel',
  CHANGE_SELECTION: 'changeSelection',
  ADD_TO_BETSLIP: 'addToBetslip',
  NAVIGATE_TO_MATCH: 'navigateToMatch',
  LOTTERY: 'lottery',
  MATCH: 'match',
  IFRAME_SRC: 'iframeSrc',
  TV2: 'tv2',
  VIDEO: 'video',
  DEFAULT: 'default',
} as const;
export type TopDisplayAction = (typeof TopDisplayAction)[keyof typeof TopDisplayAction];

export const TopDisplayScreen = {
  visualization: 1,
  carousel: 2,
  video: 3,
  iframeSrc: 4,
  lottery: 5,
  tv2: 6,
  couponSummary: 7,
} as const;
export type TopDisplayScreen = (typeof TopDisplayScreen)[keyof typeof TopDisplayScreen];

export interface TopDisplayEnvelope {
  /** Unique id of the message. A reply has the same id as the message that it answers. */
  uuid: string;
  /** JSON text of a `TopDisplayRecord`. */
  data: string;
}

/** Contains either `status`, for the handshake, or `message`, the JSON text of a `TopDisplayMessage`. */
export interface TopDisplayRecord {
  status?: 'ready';
  message?: string;
}

/** Encodes a message as JSON twice, and then escapes it. The terminal's host and older displays expect this format. */
export const toWire = ({ uuid, data }: TopDisplayEnvelope): string =>
  escape(JSON.stringify(JSON.stringify({ uuid, data })));

/** Throws if the text isn't in the format of `toWire`. */
export function fromWire(text: string): TopDisplayEnvelope {
  const envelope = JSON.parse(JSON.parse(unescape(text)) as string) as Partial<TopDisplayEnvelope> | null;
  if (typeof envelope?.uuid !== 'string' || typeof envelope.data !== 'string') throw new Error('No envelope');
  return { uuid: envelope.uuid, data: envelope.data };
}
