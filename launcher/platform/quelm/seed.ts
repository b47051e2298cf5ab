import { USERS } from '../context.ts';
import { addApplication } from './applications.ts';
import type { CardStore } from './store.ts';

const [FIRST_OWNER, , , , DEMO_PROVIDER] = USERS;

const PROVIDERS = [
  {
    brand: 'Atlas Pay',
    market: '日本、新加坡',
    advantage: '日本酒店与线下消费费用低，退款平均4天到账',
    scenario: 'travel',
  },
  {
    brand: 'Nimbus',
    market: '美国、欧洲',
    advantage: '每个订阅一张虚拟卡，可以随时停止续费',
    scenario: 'subscription',
  },
  { brand: 'Harbor', market: '欧洲、英国', advantage: '跨境购物提供争议处理与未收货保障', scenario: 'shopping' },
];

/** With a bootstrap key among the settings, the platform waits for its first owner instead. */
function seedOwner(store: CardStore): void {
  if (store.platform.settings.CARD_BOOTSTRAP_KEY) return;
  const { id: userId, displayName, email } = FIRST_OWNER;
  store.operators.push({
    id: store.nextId('operator'),
    userId,
    displayName,
    email,
    role: 'platform_owner',
    status: 'active',
    createdAt: store.time(),
  });
}

export function seed(store: CardStore): void {
  seedOwner(store);
  for (const provider of PROVIDERS) {
    const passport = { ...provider, contactEmail: DEMO_PROVIDER.email, wallets: ['Apple Pay'] };
    addApplication(store, DEMO_PROVIDER.id, { ...passport, integrationMode: 'listing' }).status = 'sandbox_ready';
  }
}
