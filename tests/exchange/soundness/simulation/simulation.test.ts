/*
 * Runs the simulation once per seed, each time on a freshly launched backend, and finishes with
 * its restart and audit. The seed fixes the random choices, so a failed run prints a command that
 * repeats it. All runs add to one tally of events, printed at the end.
 */
import { afterAll, it, onTestFailed } from 'vitest';
import { launchBackend } from '#launcher/testing/launch.ts';
import { FIRST_SEED, numberSetting } from '#tests/seed.ts';
import { Random } from '../random.ts';
import { Simulation } from './simulation.ts';

/** Every start and every audit rereads the ledger, so a long simulation is many short runs on fresh stores. */
const COMMANDS_PER_SEED = 250;
const COMMANDS = numberSetting('IXU_SIMULATION_COMMANDS', 3 * COMMANDS_PER_SEED);
/**
 * Rounded up: 750 commands give three seeds, and the replay's 1 gives one seed, which still runs
 * all 250 steps.
 */
const SEEDS = Array.from({ length: Math.ceil(COMMANDS / COMMANDS_PER_SEED) }, (_, index) => FIRST_SEED + index);

const figures = new Map<string, number>();
const count = (event: string) => void figures.set(event, (figures.get(event) ?? 0) + 1);

it.each(SEEDS)('keeps the books through random commands, faults and restarts (seed %i)', async (seed) => {
  const simulation = new Simulation(await launchBackend(), new Random(seed), count);
  onTestFailed(() => {
    const replay = `IXU_SEED=${seed} IXU_SIMULATION_COMMANDS=1 npx vitest run soundness/simulation`;
    console.error(`Replay with ${replay}\nThe last steps:\n${simulation.trail.join('\n')}`);
  });
  for (let step = 0; step < COMMANDS_PER_SEED; step++) await simulation.step();
  await simulation.finish();
});

afterAll(() => {
  const lines = [...figures].sort().map(([event, times]) => `${String(times).padStart(7)} ${event}`);
  console.info(`Seeds ${SEEDS[0]} to ${SEEDS.at(-1)}:\n${lines.join('\n')}`);
});
