/** Keys of the account's session store. Only the scope is ever written; the secrets' keys are only cleared. */
export const STORED = { scopeId: 'teamScopeId', sessionToken: 'teamSessionToken', accessKey: 'teamAccessKey' };
