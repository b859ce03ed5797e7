export const VirtualSports = {
  Tennis: 0,
  Football: 1,
  Racing: 2,
  InstantRacing: 3,
  Lottery: 4,
  DogRace: 5,
  InstantFootball: 6,
} as const;
export type VirtualSports = (typeof VirtualSports)[keyof typeof VirtualSports];
