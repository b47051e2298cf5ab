/*
 * Fills an empty store with demo providers, products and consumer demand. It goes through the same
 * functions that serve real requests where it can, then sets statuses directly to skip the review
 * steps. The order in seed matters: seedDemand looks products up by name and builds receipts from
 * their evidence, so the providers and their published products must exist first.
 */
import { USERS } from '../context.ts';
import { addApplication } from './applications.ts';
import { addConsumer } from './consumers.ts';
import { DEMO_DEMAND, DEMO_PROVIDERS } from './demo-catalog.ts';
import { addEvidence, reviewEvidence } from './evidence.ts';
import { contractIn } from './interpretation.ts';
import { addOperator } from './operators.ts';
import { addProduct } from './products.ts';
import { newReceipt } from './receipts.ts';
import type { CardStore, ProductRow } from './store.ts';
import { saveTask } from './tasks.ts';

const [FIRST_OWNER, , , , DEMO_PROVIDER] = USERS;

const SOURCES = [
  { evidenceType: 'fees', title: '公开费率表', statement: '列明开卡费、月费、汇率加价、交易手续费与月限额。' },
  { evidenceType: 'capability', title: '支持地区与钱包', statement: '列明卡组织、可用地区和支持的移动钱包。' },
  { evidenceType: 'handoff', title: '官方申请入口', statement: '任何用户无需登录即可打开的产品申请页面。' },
] as const;

/** With a bootstrap key among the settings, the platform waits for its first owner instead. */
function seedOwner(store: CardStore): void {
  if (!store.platform.settings.IXU_CARD_BOOTSTRAP_KEY) addOperator(store, FIRST_OWNER, 'platform_owner');
}

function publish(store: CardStore, product: ProductRow): void {
  for (const source of SOURCES) {
    // The leading slash replaces the path of the handoff address and keeps its host, so an address
    // ending in /apply gives /fees for the first source.
    const publicUrl = new URL(`/${source.evidenceType}`, product.handoffUrl).href;
    const record = addEvidence(store, product, { ...source, publicUrl }, DEMO_PROVIDER.email);
    // The first owner's address is recorded as reviewer even when seedOwner has not made that user
    // an operator.
    reviewEvidence(store, record, {
      status: 'verified',
      reviewNote: '公开页面与产品声明一致',
      reviewedByEmail: FIRST_OWNER.email,
    });
  }
  // The evidence is verified before the product goes live, because liveProducts asks for both.
  product.status = 'published';
}

function seedProviders(store: CardStore): void {
  for (const { brand, market, product } of DEMO_PROVIDERS) {
    const application = addApplication(store, DEMO_PROVIDER.id, {
      brand,
      market,
      contactEmail: DEMO_PROVIDER.email,
      advantage: product.primaryAdvantage,
      scenario: product.scenarios[0] ?? 'travel',
      integrationMode: 'listing',
      wallets: [...product.wallets],
    });
    application.status = 'sandbox_ready';
    publish(store, addProduct(store, application.id, product));
  }
}

function seedDemand(store: CardStore): void {
  for (const { people, sentence, chose, handedOff = 0 } of DEMO_DEMAND) {
    // The sentence is interpreted once per demand entry, and the people of that entry share the
    // resulting contract.
    const contract = contractIn(sentence);
    const product = store.products.find(({ name }) => name === chose);
    for (let person = 0; person < people; person++) {
      const id = store.nextId('consumer');
      const consumer = addConsumer(store, { id, displayName: id, email: `${id}@consumers.example` });
      saveTask(store, consumer, contract);
      // The first handedOff people have used their receipt. With 5 people and 2 handed off,
      // persons 0 and 1 get handed_off, and 2 to 4 stay prepared.
      const status = person < handedOff ? 'handed_off' : 'prepared';
      // The status stands after the spread, so it replaces the prepared that newReceipt sets. If
      // no product bears the chosen name, the consumer keeps the saved task but gets no receipt.
      if (product) consumer.receipts.push({ ...newReceipt(store, product, contract), status });
    }
  }
}

export function seed(store: CardStore): void {
  seedOwner(store);
  seedProviders(store);
  seedDemand(store);
}
