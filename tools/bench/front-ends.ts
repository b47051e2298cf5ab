import { APPS, type AppName, type Script } from '#launcher/apps.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { compared, type Finding, mebibytes, median, medianTimes, milliseconds, time } from './measuring.ts';
import { EXCHANGE_TOURS, type ExchangeTour, TOURS, walk } from './tours.ts';
import { driverOf, frontEndOf, packageOf } from './workshop.ts';

const TICK_MS = 120;
// A tick is so short that the launcher's own code counts, and Node takes some hundred calls to compile that.
const TICK_ROUNDS = 400;
const VIEW_ROUNDS = 9;
const START_ROUNDS = 3;
const HEAP_LIMIT = 128 * 2 ** 20;

/**
 * Gives two callbacks that the exchange does not use a job: noting an element's markup, and parsing it anew. The
 * display sees that change and serialises the page before the call returns.
 */
const REDRAW: Script = {
  name: 'redraw.js',
  source: `{
    let view, markup;
    globalThis.__page = (selector) => void (markup = (view = document.querySelector(selector)).innerHTML);
    globalThis.__start = () => void (view.innerHTML = markup);
  }`,
};

async function open(name: AppName, ...extraScripts: Script[]): Promise<AppDriver> {
  const app = driverOf(frontEndOf(name, ...extraScripts));
  await app.restart();
  await TOURS[name].enter?.(app);
  return app;
}

function idleTick(app: AppDriver): void {
  const limit = app.clock.now() + TICK_MS;
  while (app.clock.runNext(limit));
}

/** The tour's view changes together, against redrawing the same views from their markup. */
function viewChanges(app: AppDriver, redrawn: AppDriver, { viewButtons, currentView }: ExchangeTour): [number, number] {
  const rounds = Array.from({ length: VIEW_ROUNDS }, () => {
    const total = { change: 0, redraw: 0 };
    for (const button of viewButtons) {
      const { id } = app.node(button);
      total.change += time(() => app.session.call('__event', id, 'click'));
      redrawn.session.call('__select', button);
      redrawn.session.call('__page', currentView);
      total.redraw += time(() => redrawn.session.call('__start'));
    }
    return total;
  });
  const perView = (times: number[]) => median(times) / viewButtons.length;
  return [perView(rounds.map(({ change }) => change)), perView(rounds.map(({ redraw }) => redraw))];
}

export async function* exchangeFindings(): AsyncGenerator<Finding> {
  for (const [name, tour] of Object.entries(EXCHANGE_TOURS) as [AppName, ExchangeTour][]) {
    const app = await open(name);
    const ticks = medianTimes(
      TICK_ROUNDS,
      () => idleTick(app),
      () => app.session.call('__render'),
    );
    yield compared(`${name}: an idle tick, against a full serialisation`, ticks, 0.05);
    const changes = viewChanges(app, await open(name, REDRAW), tour);
    yield compared(`${name}: a view change, against parsing and serialising its markup`, changes, 3);
  }
}

export async function* heapFindings(): AsyncGenerator<Finding> {
  for (const name of Object.keys(TOURS) as AppName[]) {
    const app = await open(name);
    await walk(app, TOURS[name], 100);
    const early = app.session.heapSize();
    await walk(app, TOURS[name], 900);
    const late = app.session.heapSize();
    const finding = compared(`${name}: heap after 1,000 interactions, against 100`, [late, early], 1.2, mebibytes);
    yield late < HEAP_LIMIT ? finding : { ...finding, measured: `${finding.measured}, over ${mebibytes(HEAP_LIMIT)}` };
  }
}

/** The median over fresh engines, each on a fresh store or on a copy of that of `earlier`. */
export async function timeToFirstTree(name: AppName, earlier?: AppDriver): Promise<number> {
  const times: number[] = [];
  while (times.length < START_ROUNDS) {
    const app = driverOf(frontEndOf(name), earlier);
    const start = performance.now();
    await app.session.start();
    while (app.renders === 0) await app.advance(1);
    times.push(performance.now() - start);
  }
  return median(times);
}

export async function* startFindings(): AsyncGenerator<Finding> {
  for (const name of Object.keys(APPS) as AppName[]) {
    const sizes = packageOf(APPS[name]).scripts.map(
      ({ source }) => `${Math.round(Buffer.byteLength(source) / 1024)} KiB`,
    );
    yield {
      what: `${name}: first start to first tree; scripts`,
      measured: `${milliseconds(await timeToFirstTree(name))}; ${sizes.join(' + ')}`,
    };
  }
}
