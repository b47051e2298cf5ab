import { isDeepStrictEqual } from 'node:util';
import type Database from 'better-sqlite3';
import { expect } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase, testKeys } from '#launcher/testing/launch.ts';
import { type Answer, failureCodeOf, send } from '../../requests.ts';
import { auditFindings } from '../audits.ts';
import type { Random } from '../random.ts';
import { type Books, readBooks, recordNumber } from './books.ts';
import { type DrawnCommand, drawCommand, type Outcome } from './commands.ts';
import { Model } from './model.ts';
import { type Fault, sabotage } from './saboteur.ts';

const DAY_MS = 86_400_000;
const CHANCES = { fault: 0.25, drop: 0.1, repeat: 0.1, nextDay: 0.003, nextDayAfterClose: 0.3 };
/** Stands in for a kind of command's count of host operations until one has been measured. */
const USUAL_CALLS = 40;

interface SentCommand extends DrawnCommand {
  key: string;
}

/** Random commands and faults against one backend, whose store is compared with the model after every request. */
export class Simulation {
  /** The latest steps, for the report of a failure. */
  readonly trail: string[] = [];
  private readonly database: Database.Database;
  private readonly callsOfKind = new Map<string, number>();
  private readonly doneUnderKey: { command: SentCommand; answer: Answer }[] = [];
  private books: Books;
  private drawn = 0;

  constructor(
    private readonly app: AppDriver,
    private readonly random: Random,
    private readonly count: (event: string) => void,
  ) {
    this.database = openExchangeDatabase(app);
    this.books = readBooks(this.database);
  }

  async step(): Promise<void> {
    const { random } = this;
    await this.passTime();
    const drawn = drawCommand({
      random,
      model: this.model,
      numberOf: (list, place) => recordNumber(this.database, list, place),
    });
    const command = { ...drawn, key: `key-${++this.drawn}` };
    this.count('commands');
    if (random.chance(CHANCES.fault)) await this.runWithFault(command, this.drawFault(command));
    else this.run(command);
    if (random.chance(CHANCES.repeat)) this.repeatEarlierCommand();
  }

  async finish(): Promise<void> {
    await this.restart();
    expect(auditFindings(this.app)).toEqual([]);
  }

  private get model(): Model {
    const today = new Date(this.app.clock.now()).toLocaleDateString('sv-SE', { timeZone: 'Asia/Shanghai' });
    return new Model(this.books, today.replaceAll('-', ''));
  }

  private async passTime(): Promise<void> {
    this.app.clock.jump(1000);
    if (!this.random.chance(this.model.isClosed ? CHANCES.nextDayAfterClose : CHANCES.nextDay)) return;
    this.note('the next day');
    this.app.clock.jump(DAY_MS);
    await this.app.settle();
  }

  private drawFault({ kind }: SentCommand): Fault {
    const { random } = this;
    const calls = this.callsOfKind.get(kind) ?? USUAL_CALLS;
    return {
      kind: random.chance(CHANCES.drop) ? 'drop' : random.pick(['failure', 'failure', 'outage']),
      at: random.between(1, calls),
    };
  }

  /** Without a fault, the answer and the store are exactly what the model says. */
  private run(command: SentCommand, outcome = command.outcome(this.model)): void {
    const { answer, calls } = this.attempt(command);
    this.accept(command, answer, outcome);
    if (!outcome.refusal) this.callsOfKind.set(command.kind, calls);
  }

  private accept(command: SentCommand, answer: Answer | undefined, outcome: Outcome): void {
    expect(answer ? failureCodeOf(answer) : 'no answer', answer?.body.slice(0, 300)).toBe(outcome.refusal);
    expect(this.app.session.hasOpenTransaction(), 'a transaction is open').toBe(false);
    if (outcome.books.closedDates.length > this.books.closedDates.length) this.count('days closed');
    this.expectStore([outcome.books]);
    this.count(outcome.refusal ? `refused: ${outcome.refusal}` : `done: ${command.kind}`);
    if (answer && command.takesKey && !outcome.refusal) this.doneUnderKey.push({ command, answer });
  }

  /** A fault leaves all of the command or none of it, as its answer says if one arrives. The client then retries. */
  private async runWithFault(command: SentCommand, fault: Fault): Promise<void> {
    const before = this.books;
    const outcome = command.outcome(this.model);
    const stages = command.stages?.(this.model) ?? [];
    const { answer, strike } = this.attempt(command, fault);
    if (!strike) return this.accept(command, answer, outcome);
    this.count(`${fault.kind} ${strike.inTransaction ? 'inside' : 'outside'} a transaction`);

    const heard = fault.kind === 'drop' ? undefined : answer;
    // A success counts even when the last of a command's transactions, which notes its end, has failed.
    if (heard && !failureCodeOf(heard)) this.expectStore(outcome.refusal ? [] : [outcome.books, ...stages.slice(-1)]);
    else if (heard && !command.stages) this.expectStore([before]);
    else this.expectStore([outcome.books, before, ...stages]);
    if (fault.kind === 'drop') await this.restart();

    const tookEffect = !outcome.refusal && isDeepStrictEqual(this.books, outcome.books);
    this.count(tookEffect ? 'retries of what had taken effect' : 'retries of what had not');
    this.run(command, tookEffect && command.takesKey ? outcome : undefined);
  }

  /** However much has happened since, a key brings back its first answer and changes nothing. */
  private repeatEarlierCommand(): void {
    const earlier = this.random.pick(this.doneUnderKey);
    if (!earlier) return;
    this.count('repeats under an old key');
    expect(this.attempt(earlier.command).answer).toEqual(earlier.answer);
    this.expectStore([this.books]);
  }

  private attempt({ path, body = {}, key }: SentCommand, fault?: Fault) {
    const { IXU_OPERATOR_KEY, IXU_REVIEWER_KEY } = testKeys();
    const headers = {
      'x-admin-key': path.includes('/approvals/') ? IXU_REVIEWER_KEY : IXU_OPERATOR_KEY,
      'x-idempotency-key': key,
    };
    this.note(`${key} ${path} ${JSON.stringify(body)} ${fault ? `with ${fault.kind} at call ${fault.at}` : ''}`);
    return sabotage(this.app, fault, () => send(this.app, `POST ${path}`, body, headers));
  }

  private async restart(): Promise<void> {
    this.note('restart');
    this.count('restarts');
    await this.app.restart();
    this.expectStore([this.books]);
  }

  /** The store must hold one of these states, and the model goes on from that one. */
  private expectStore(allowed: Books[]): void {
    const stored = readBooks(this.database);
    const found = allowed.find((books) => isDeepStrictEqual(stored, books));
    if (found) this.books = found;
    else expect(stored, 'the store differs from the model').toStrictEqual(allowed[0]);
  }

  private note(step: string): void {
    this.trail.push(step);
    if (this.trail.length > 6) this.trail.shift();
  }
}
