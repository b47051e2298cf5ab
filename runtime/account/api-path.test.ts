/*
 * Pins down how `appApiPath` rewrites a path for a given app, and which paths it refuses to the
 * exchange.
 */
import { expect, test } from 'vitest';
import { type AppId, appApiPath } from './api-path.ts';

// Near pairs mark the edges of each rule: '/health' is mapped but '/health/live' is left alone,
// and '/310971.htm' moves for the exchange but not for quick-video.
test.each<[AppId, string, string]>([
  ['exchange', '/api/ixu/payments/p1#x', '/api/ixu/payments/p1#x'],
  ['exchange', '/api/ixu/authx', '/api/apps/exchange/authx'],
  ['exchange', '/api/admin/team-center.csv?scope=T1#top', '/api/apps/exchange/admin/team-center.csv?scope=T1'],
  ['exchange', '/api/apps', '/api/apps/exchange/apps'],
  ['exchange', '/310971.htm', '/api/apps/exchange/compat/310971.htm'],
  ['quick-video', '/310971.htm', '/310971.htm'],
  ['quick-video', '/quelm/api/v1/cards', '/api/apps/quick-video/v1/cards'],
  ['business-model', '/health', '/api/apps/business-model/capabilities'],
  ['business-model', '/health/live', '/health/live'],
])('in %s, %s is requested as %s', (appId, value, expected) => {
  expect(appApiPath(appId, value)).toBe(expected);
});

// The exchange's own full path is refused too, as is one that climbs out of it through '..'.
test.each(['/api/apps/exchange', '/api/apps/quick-video/session', '/api/apps/exchange/../quelm/v1'])(
  'the exchange is refused %s',
  (value) => {
    expect(() => appApiPath('exchange', value)).toThrow('Cross-App business request blocked');
  },
);
