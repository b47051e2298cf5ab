export const SCENARIOS = ['travel', 'subscription', 'shopping'] as const;
export const WALLETS = ['Apple Pay', 'Google Pay', 'Samsung Pay'];
