export const RegistrationType = { OneStep: 'OneStep', TwoSteps: 'TwoSteps', FiveSteps: 'FiveSteps' } as const;
export type RegistrationType = (typeof RegistrationType)[keyof typeof RegistrationType];
