import { describe, expect, it } from 'vitest';
import { launchBackend } from '#launcher/testing/launch.ts';
import { FIRST_SEED } from '#tests/seed.ts';
import { failureCodeOf } from '../../requests.ts';
import { auditFindings } from '../audits.ts';
import { Random } from '../random.ts';
import { drawValues, requestOf, spoil, spoilShape } from './attacks.ts';
import { COMMAND_SAMPLES, GENERAL_SAMPLE } from './samples.ts';
import { Target } from './target.ts';

const SAMPLED_ROUTES = Object.values(COMMAND_SAMPLES).flatMap(Object.keys);
/** The share of the general fields that one attack spoils. With all of them, only a route's first check would be met. */
const SPOILT_SHARE = 0.2;

const unsampledRoutes = (target: Target) => target.routes().filter((route) => !SAMPLED_ROUTES.includes(route));

/** A high-risk request's fields are only read when it is executed. */
function executeApprovals(target: Target): void {
  for (const requestNo of target.pendingApprovals()) {
    for (const step of ['approve', 'execute']) {
      const route = `POST /api/admin/approvals/:requestNo/${step}`;
      target.send(route, requestOf(route, { ':requestNo': JSON.stringify(requestNo) }, requestNo));
    }
  }
}

/** What was accepted and stored must not break a later start, a later read or an audit. */
async function expectUnharmed(target: Target): Promise<void> {
  const { app } = target;
  expect(failureCodeOf(app.request('/619014.htm', { method: 'POST' }))).toBeUndefined();
  app.clock.jump(1000);
  await app.restart();
  const reads = unsampledRoutes(target).filter((route) => /^GET |^POST \/(\d|api\/mobile)/.test(route));
  for (const route of reads) target.send(route, requestOf(route, target.slotsOf(GENERAL_SAMPLE), 'what is stored'));
  expect(target.findings).toEqual([]);
  expect(auditFindings(app)).toEqual([]);
}

describe(`hostile input (IXU_SEED=${FIRST_SEED})`, () => {
  describe.each(Object.entries(COMMAND_SAMPLES))('to the commands of %s', (group, samples) => {
    it('starts from requests that succeed', async () => {
      const target = new Target(await launchBackend());
      for (const [route, sample] of Object.entries(samples)) {
        const answer = target.send(route, requestOf(route, target.slotsOf(sample)));
        expect.soft(answer ? failureCodeOf(answer) : 'no answer', `${route}: ${answer?.body}`).toBeUndefined();
      }
    });

    it('is refused or harmless in each field', async () => {
      const target = new Target(await launchBackend());
      const random = new Random(`${FIRST_SEED} ${group}`);
      for (const [route, sample] of Object.entries(samples)) {
        for (const name of Object.keys(sample)) {
          for (const value of drawValues(random))
            target.send(route, spoil(route, target.slotsOf(sample), [name], value));
        }
        for (const attack of spoilShape(route, target.slotsOf(sample), random)) target.send(route, attack);
      }
      executeApprovals(target);
      await expectUnharmed(target);
    });
  });

  it('is refused or harmless on every other route', async () => {
    const target = new Target(await launchBackend());
    const random = new Random(FIRST_SEED);
    const slots = target.slotsOf(GENERAL_SAMPLE);
    for (const route of unsampledRoutes(target)) {
      const parameters = route.match(/:\w+/g) ?? [];
      for (const value of drawValues(random)) {
        const fields = Object.keys(GENERAL_SAMPLE).filter(() => random.chance(SPOILT_SHARE));
        target.send(route, spoil(route, slots, [...parameters, ...fields], value));
      }
      for (const attack of spoilShape(route, slots, random)) target.send(route, attack);
    }
    await expectUnharmed(target);
  });
});
