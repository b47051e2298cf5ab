-- The tables and indexes of the last release, in the order in which it makes them. After a release, write here what this
-- gives for a new store: SELECT sql || ';' FROM sqlite_master WHERE sql <> '' AND name NOT LIKE 'sqlite_%' ORDER BY rowid
CREATE TABLE accounts (
  fund_account TEXT PRIMARY KEY,
  user_name TEXT NOT NULL,
  cash_available INTEGER NOT NULL DEFAULT 0 CHECK (cash_available >= 0),
  cash_frozen INTEGER NOT NULL DEFAULT 0 CHECK (cash_frozen >= 0),
  trading_status TEXT NOT NULL DEFAULT 'ACTIVE'
    CHECK (trading_status IN ('ACTIVE', 'BUY_ONLY', 'SELL_ONLY', 'SUSPENDED')),
  status_reason TEXT NOT NULL DEFAULT '',
  status_updated_at TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE TABLE customer_profiles (
  fund_account TEXT PRIMARY KEY REFERENCES accounts (fund_account) ON DELETE CASCADE,
  user_id TEXT NOT NULL UNIQUE,
  person_name TEXT NOT NULL DEFAULT '',
  mobile TEXT NOT NULL DEFAULT '',
  cert_no_masked TEXT NOT NULL DEFAULT '',
  bank_account_masked TEXT NOT NULL DEFAULT '',
  province_code TEXT NOT NULL DEFAULT '',
  city_code TEXT NOT NULL DEFAULT '',
  county_code TEXT NOT NULL DEFAULT '',
  district_code TEXT NOT NULL DEFAULT '',
  person_address TEXT NOT NULL DEFAULT '',
  profile_status TEXT NOT NULL DEFAULT 'ACTIVE' CHECK (profile_status IN ('ACTIVE', 'CLOSED')),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_customer_profiles_mobile ON customer_profiles (mobile, fund_account);
CREATE TABLE customer_addresses (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  fund_account TEXT NOT NULL REFERENCES accounts (fund_account) ON DELETE CASCADE,
  contactor TEXT NOT NULL,
  tel TEXT NOT NULL,
  province_code TEXT NOT NULL DEFAULT '',
  city_code TEXT NOT NULL DEFAULT '',
  county_code TEXT NOT NULL DEFAULT '',
  district_code TEXT NOT NULL DEFAULT '',
  address TEXT NOT NULL,
  is_default INTEGER NOT NULL DEFAULT 0 CHECK (is_default IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_customer_addresses_account_time
  ON customer_addresses (fund_account, is_default DESC, updated_at DESC, id DESC);
CREATE TABLE user_messages (
  message_no TEXT PRIMARY KEY,
  message_type TEXT NOT NULL
    CHECK (message_type IN ('NEWS_ANNOUNCE', 'TRADE_SUCCESS', 'APPLY_MESSAGE', 'PERSONAL_MESSAGE')),
  fund_account TEXT REFERENCES accounts (fund_account),
  subject TEXT NOT NULL,
  message_text TEXT NOT NULL,
  reference_no TEXT NOT NULL DEFAULT '',
  published_by TEXT NOT NULL DEFAULT 'system',
  is_read INTEGER NOT NULL DEFAULT 0 CHECK (is_read IN (0, 1)),
  gmt_send_time INTEGER NOT NULL,
  read_at TEXT,
  created_at TEXT NOT NULL,
  CHECK (
    (message_type = 'NEWS_ANNOUNCE' AND fund_account IS NULL)
    OR (message_type <> 'NEWS_ANNOUNCE' AND fund_account IS NOT NULL)
  )
);
CREATE INDEX idx_user_messages_account_type_time
  ON user_messages (fund_account, message_type, gmt_send_time DESC, message_no DESC);
CREATE INDEX idx_user_messages_public_time
  ON user_messages (message_type, gmt_send_time DESC, message_no DESC);
CREATE TABLE instruments (
  stock_code TEXT PRIMARY KEY COLLATE NOCASE,
  otc_name TEXT NOT NULL,
  last_price INTEGER NOT NULL CHECK (last_price >= 0),
  last_close_price INTEGER NOT NULL CHECK (last_close_price >= 0),
  open_price INTEGER NOT NULL CHECK (open_price >= 0),
  total_amount INTEGER NOT NULL DEFAULT 0,
  total_balance INTEGER NOT NULL DEFAULT 0,
  commission_rate_ppm INTEGER NOT NULL DEFAULT 3000,
  min_fee INTEGER NOT NULL DEFAULT 100,
  otc_percent REAL NOT NULL DEFAULT 0.03,
  max_order_amount INTEGER NOT NULL DEFAULT 10000 CHECK (max_order_amount > 0),
  enabled INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE positions (
  fund_account TEXT NOT NULL REFERENCES accounts (fund_account),
  stock_code TEXT NOT NULL REFERENCES instruments (stock_code),
  current_amount INTEGER NOT NULL DEFAULT 0 CHECK (current_amount >= 0),
  enable_amount INTEGER NOT NULL DEFAULT 0 CHECK (enable_amount >= 0),
  frozen_amount INTEGER NOT NULL DEFAULT 0 CHECK (frozen_amount >= 0),
  unreceive_amount INTEGER NOT NULL DEFAULT 0 CHECK (unreceive_amount >= 0),
  cost_price INTEGER NOT NULL DEFAULT 0 CHECK (cost_price >= 0),
  today_buy_amount INTEGER NOT NULL DEFAULT 0,
  today_sell_amount INTEGER NOT NULL DEFAULT 0,
  PRIMARY KEY (fund_account, stock_code)
);
CREATE TABLE quote_points (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  stock_code TEXT NOT NULL REFERENCES instruments (stock_code),
  price INTEGER NOT NULL,
  amount INTEGER NOT NULL,
  balance INTEGER NOT NULL,
  occurred_at TEXT NOT NULL
);
CREATE INDEX idx_quote_points_stock_time ON quote_points (stock_code, occurred_at);
CREATE TABLE fund_transfers (
  transfer_no TEXT PRIMARY KEY,
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account),
  transfer_direction TEXT NOT NULL CHECK (transfer_direction IN ('DEPOSIT', 'WITHDRAWAL')),
  occur_balance INTEGER NOT NULL CHECK (occur_balance > 0),
  inbktrans_status INTEGER NOT NULL DEFAULT 2 CHECK (inbktrans_status IN (0, 1, 2, 3, 4, 5, 7, 8)),
  terminal TEXT NOT NULL DEFAULT '102',
  bank_name TEXT NOT NULL DEFAULT '北京银行',
  bank_account_masked TEXT NOT NULL DEFAULT '6217 **** **** 8888',
  channel_name TEXT NOT NULL DEFAULT '本地银商测试通道',
  remark TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL,
  completed_at TEXT
);
CREATE INDEX idx_fund_transfers_account_time
  ON fund_transfers (fund_account, created_at DESC, transfer_no DESC);
CREATE INDEX idx_fund_transfers_direction_time
  ON fund_transfers (transfer_direction, created_at DESC, transfer_no DESC);
CREATE TABLE watchlist_entries (
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account) ON DELETE CASCADE,
  stock_code TEXT NOT NULL REFERENCES instruments(stock_code) ON DELETE CASCADE,
  created_at TEXT NOT NULL,
  PRIMARY KEY (fund_account, stock_code)
);
CREATE INDEX idx_watchlist_entries_account_time
  ON watchlist_entries (fund_account, created_at DESC, stock_code);
CREATE TABLE price_alerts (
  alert_no TEXT PRIMARY KEY,
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account) ON DELETE CASCADE,
  stock_code TEXT NOT NULL REFERENCES instruments(stock_code) ON DELETE CASCADE,
  direction TEXT NOT NULL CHECK (direction IN ('ABOVE', 'BELOW')),
  target_price INTEGER NOT NULL CHECK (target_price > 0),
  status TEXT NOT NULL DEFAULT 'ACTIVE' CHECK (status IN ('ACTIVE', 'TRIGGERED', 'CANCELLED')),
  triggered_price INTEGER,
  triggered_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_price_alerts_account_status_time
  ON price_alerts (fund_account, status, updated_at DESC, alert_no DESC);
CREATE INDEX idx_price_alerts_stock_status_target
  ON price_alerts (stock_code, status, direction, target_price);
CREATE UNIQUE INDEX idx_price_alerts_active_rule
  ON price_alerts (fund_account, stock_code, direction) WHERE status = 'ACTIVE';
CREATE TABLE auction_activities (
  activity_id TEXT PRIMARY KEY,
  stock_code TEXT NOT NULL REFERENCES instruments(stock_code),
  activity_name TEXT NOT NULL,
  sort_name TEXT NOT NULL DEFAULT '艺术藏品',
  share_price INTEGER NOT NULL CHECK (share_price > 0),
  share_num INTEGER NOT NULL CHECK (share_num > 0),
  trade_success_num INTEGER NOT NULL DEFAULT 0 CHECK (trade_success_num >= 0),
  gmt_start TEXT NOT NULL,
  gmt_end TEXT NOT NULL,
  list_image TEXT NOT NULL DEFAULT '/h5/static/images/paimaizhuanchang.png',
  desc_image TEXT NOT NULL DEFAULT '/h5/static/images/info_bg.png',
  patch_info TEXT NOT NULL DEFAULT '',
  buy_know TEXT NOT NULL DEFAULT '',
  stock_source TEXT NOT NULL DEFAULT '拍卖交易系统',
  participation_mode TEXT NOT NULL DEFAULT 'OPEN' CHECK (participation_mode IN ('OPEN', 'DIRECTIONAL')),
  per_account_limit INTEGER NOT NULL DEFAULT 0 CHECK (per_account_limit >= 0),
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  CHECK (trade_success_num <= share_num),
  CHECK (gmt_end > gmt_start)
);
CREATE INDEX idx_auction_activities_time
  ON auction_activities (enabled, gmt_start, gmt_end, activity_id);
CREATE TABLE auction_activity_eligibility (
  activity_id TEXT NOT NULL REFERENCES auction_activities(activity_id),
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account),
  max_quantity INTEGER NOT NULL DEFAULT 0 CHECK (max_quantity >= 0),
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  note TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  PRIMARY KEY (activity_id, fund_account)
);
CREATE INDEX idx_auction_eligibility_account
  ON auction_activity_eligibility (fund_account, activity_id);
CREATE TABLE pre_auction_orders (
  pre_auction_no TEXT PRIMARY KEY,
  activity_id TEXT NOT NULL REFERENCES auction_activities(activity_id),
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account),
  trade_num INTEGER NOT NULL CHECK (trade_num > 0),
  trade_price INTEGER NOT NULL CHECK (trade_price > 0),
  trade_amount INTEGER NOT NULL CHECK (trade_amount > 0),
  trade_status INTEGER NOT NULL DEFAULT 5 CHECK (trade_status IN (1, 2, 3, 4, 5, 6, 7, 8, 9)),
  paid_account TEXT NOT NULL DEFAULT '',
  cancel_reason TEXT NOT NULL DEFAULT '',
  cancelled_by TEXT NOT NULL DEFAULT '',
  cancelled_at TEXT,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_pre_auction_orders_account_time
  ON pre_auction_orders (fund_account, created_at DESC, pre_auction_no DESC);
CREATE INDEX idx_pre_auction_orders_activity
  ON pre_auction_orders (activity_id, created_at DESC, pre_auction_no DESC);
CREATE TABLE venues (
  id TEXT PRIMARY KEY,
  name TEXT NOT NULL,
  pic_url TEXT NOT NULL DEFAULT '/h5/static/images/paimaizhuanchang.png',
  address TEXT NOT NULL DEFAULT '',
  introduction TEXT NOT NULL DEFAULT '',
  business_hours TEXT NOT NULL DEFAULT '09:00-18:00',
  contact_phone TEXT NOT NULL DEFAULT '',
  sort_order INTEGER NOT NULL DEFAULT 0,
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_venues_enabled_sort ON venues (enabled, sort_order, updated_at DESC, id);
CREATE TABLE exhibition_halls (
  id TEXT PRIMARY KEY,
  venue_id TEXT NOT NULL REFERENCES venues(id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  pic_url TEXT NOT NULL DEFAULT '/h5/static/images/goods_bg.png',
  description TEXT NOT NULL DEFAULT '',
  limit_type TEXT NOT NULL DEFAULT '0',
  limit_days INTEGER NOT NULL DEFAULT 0 CHECK (limit_days >= 0),
  sort_order INTEGER NOT NULL DEFAULT 0,
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_exhibition_halls_venue_sort ON exhibition_halls (venue_id, enabled, sort_order, id);
CREATE TABLE venue_sessions (
  id TEXT PRIMARY KEY,
  hall_id TEXT NOT NULL REFERENCES exhibition_halls(id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  start_time_str TEXT NOT NULL,
  end_time_str TEXT NOT NULL,
  capacity INTEGER NOT NULL DEFAULT 100 CHECK (capacity > 0),
  appointment_required INTEGER NOT NULL DEFAULT 1 CHECK (appointment_required IN (0, 1)),
  sort_order INTEGER NOT NULL DEFAULT 0,
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  CHECK (end_time_str > start_time_str)
);
CREATE INDEX idx_venue_sessions_hall_time ON venue_sessions (hall_id, enabled, start_time_str, id);
CREATE TABLE venue_sections (
  id TEXT PRIMARY KEY,
  venue_id TEXT NOT NULL REFERENCES venues(id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  sort_order INTEGER NOT NULL DEFAULT 0,
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (venue_id, name)
);
CREATE INDEX idx_venue_sections_venue_sort ON venue_sections (venue_id, enabled, sort_order, id);
CREATE TABLE venue_goods (
  id TEXT PRIMARY KEY,
  venue_id TEXT NOT NULL REFERENCES venues(id) ON DELETE CASCADE,
  section_id TEXT NOT NULL REFERENCES venue_sections(id) ON DELETE CASCADE,
  session_id TEXT REFERENCES venue_sessions(id) ON DELETE SET NULL,
  stock_code TEXT NOT NULL REFERENCES instruments(stock_code),
  apply_price INTEGER NOT NULL CHECK (apply_price > 0),
  pic_url TEXT NOT NULL DEFAULT '/h5/static/images/goods_bg.png',
  booth_no TEXT NOT NULL DEFAULT '',
  sort_order INTEGER NOT NULL DEFAULT 0,
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (venue_id, section_id, stock_code)
);
CREATE INDEX idx_venue_goods_section_sort ON venue_goods (venue_id, section_id, enabled, sort_order, id);
CREATE INDEX idx_venue_goods_session ON venue_goods (session_id, enabled, sort_order, id);
CREATE TABLE venue_appointments (
  appointment_no TEXT PRIMARY KEY,
  session_id TEXT NOT NULL REFERENCES venue_sessions(id) ON DELETE CASCADE,
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account),
  status TEXT NOT NULL DEFAULT 'RESERVED' CHECK (status IN ('RESERVED', 'CHECKED_IN', 'CANCELLED')),
  checked_in_at TEXT,
  cancelled_at TEXT,
  cancel_reason TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (session_id, fund_account)
);
CREATE INDEX idx_venue_appointments_session_status
  ON venue_appointments (session_id, status, created_at DESC, appointment_no DESC);
CREATE INDEX idx_venue_appointments_account_time
  ON venue_appointments (fund_account, created_at DESC, appointment_no DESC);
CREATE TABLE pickup_applications (
  pickup_no TEXT PRIMARY KEY,
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account),
  stock_code TEXT NOT NULL REFERENCES instruments(stock_code),
  occur_amount INTEGER NOT NULL CHECK (occur_amount > 0),
  picking_type TEXT NOT NULL CHECK (picking_type IN ('SELF', 'DISPATCH')),
  picking_date TEXT NOT NULL,
  picking_address TEXT NOT NULL,
  picking_name TEXT NOT NULL,
  phone_code TEXT NOT NULL,
  id_card TEXT NOT NULL DEFAULT '',
  remark TEXT NOT NULL DEFAULT '',
  express_fee INTEGER NOT NULL DEFAULT 0 CHECK (express_fee >= 0),
  status TEXT NOT NULL DEFAULT 'PENDING'
  CHECK (status IN ('PENDING', 'REVOKED', 'APPROVED', 'COMPLETED', 'REJECTED')),
  review_note TEXT NOT NULL DEFAULT '',
  reviewed_by TEXT NOT NULL DEFAULT '',
  reviewed_at TEXT,
  completed_by TEXT NOT NULL DEFAULT '',
  completed_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_pickup_applications_account_time
  ON pickup_applications (fund_account, created_at DESC, pickup_no DESC);
CREATE INDEX idx_pickup_applications_status ON pickup_applications (status, created_at, pickup_no);
CREATE TABLE logistics_shipments (
  courier_no TEXT PRIMARY KEY,
  pickup_no TEXT NOT NULL UNIQUE REFERENCES pickup_applications(pickup_no) ON DELETE CASCADE,
  fund_account TEXT NOT NULL REFERENCES accounts(fund_account),
  carrier_code TEXT NOT NULL DEFAULT 'LOCAL',
  carrier_name TEXT NOT NULL,
  shipping_status TEXT NOT NULL DEFAULT 'SHIPPED'
  CHECK (shipping_status IN ('PREPARING', 'SHIPPED', 'IN_TRANSIT', 'DELIVERING', 'DELIVERED', 'EXCEPTION')),
  recipient_name TEXT NOT NULL,
  recipient_mobile TEXT NOT NULL,
  shipping_address TEXT NOT NULL,
  created_by TEXT NOT NULL DEFAULT 'system',
  created_at TEXT NOT NULL,
  shipped_at TEXT,
  delivered_at TEXT,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_logistics_shipments_account_time
  ON logistics_shipments (fund_account, created_at DESC, courier_no DESC);
CREATE INDEX idx_logistics_shipments_status_time
  ON logistics_shipments (shipping_status, updated_at DESC, courier_no DESC);
CREATE TABLE logistics_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  courier_no TEXT NOT NULL REFERENCES logistics_shipments(courier_no) ON DELETE CASCADE,
  event_status TEXT NOT NULL,
  event_time TEXT NOT NULL,
  location TEXT NOT NULL DEFAULT '',
  shipping_status TEXT NOT NULL
  CHECK (shipping_status IN ('PREPARING', 'SHIPPED', 'IN_TRANSIT', 'DELIVERING', 'DELIVERED', 'EXCEPTION')),
  created_by TEXT NOT NULL DEFAULT 'system',
  created_at TEXT NOT NULL
);
CREATE INDEX idx_logistics_events_courier_time ON logistics_events (courier_no, event_time DESC, id DESC);
CREATE TABLE entrusts (
  entrust_no TEXT PRIMARY KEY,
  fund_account TEXT NOT NULL REFERENCES accounts (fund_account),
  stock_code TEXT NOT NULL REFERENCES instruments (stock_code),
  side TEXT NOT NULL CHECK (side IN ('BUY', 'SELL')),
  price INTEGER NOT NULL CHECK (price > 0),
  entrust_amount INTEGER NOT NULL CHECK (entrust_amount > 0),
  remaining_amount INTEGER NOT NULL CHECK (remaining_amount >= 0),
  business_amount INTEGER NOT NULL DEFAULT 0 CHECK (business_amount >= 0),
  entrust_status INTEGER NOT NULL DEFAULT 2,
  anonymous TEXT NOT NULL DEFAULT 'Y',
  protocol_id TEXT,
  reserved_cash INTEGER NOT NULL DEFAULT 0,
  charged_fee INTEGER NOT NULL DEFAULT 0,
  entrust_date TEXT NOT NULL,
  entrust_time TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_entrust_book
  ON entrusts (stock_code, side, entrust_status, price, created_at, entrust_no);
CREATE INDEX idx_entrusts_account_time ON entrusts (fund_account, created_at);
CREATE INDEX idx_entrusts_status_account ON entrusts (entrust_status, fund_account);
CREATE TABLE trades (
  business_no TEXT PRIMARY KEY,
  stock_code TEXT NOT NULL REFERENCES instruments (stock_code),
  buy_entrust_no TEXT,
  sell_entrust_no TEXT,
  buyer_account TEXT NOT NULL REFERENCES accounts (fund_account),
  seller_account TEXT NOT NULL REFERENCES accounts (fund_account),
  business_price INTEGER NOT NULL,
  business_amount INTEGER NOT NULL,
  business_balance INTEGER NOT NULL,
  buyer_fee INTEGER NOT NULL,
  seller_fee INTEGER NOT NULL,
  execution_no TEXT NOT NULL DEFAULT '',
  init_date TEXT NOT NULL,
  business_time TEXT NOT NULL,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_trades_accounts ON trades (init_date, buyer_account, seller_account, created_at);
CREATE INDEX idx_trades_buyer_time ON trades (buyer_account, created_at);
CREATE INDEX idx_trades_seller_time ON trades (seller_account, created_at);
CREATE INDEX idx_trades_stock_time ON trades (stock_code, created_at);
CREATE INDEX idx_trades_buy_entrust ON trades (buy_entrust_no) WHERE buy_entrust_no IS NOT NULL;
CREATE INDEX idx_trades_sell_entrust ON trades (sell_entrust_no) WHERE sell_entrust_no IS NOT NULL;
CREATE TABLE trade_execution_batches (
  execution_no TEXT PRIMARY KEY,
  taker_account TEXT NOT NULL REFERENCES accounts (fund_account),
  stock_code TEXT NOT NULL REFERENCES instruments (stock_code),
  side TEXT NOT NULL CHECK (side IN ('BUY', 'SELL')),
  requested_amount INTEGER NOT NULL CHECK (requested_amount > 0),
  boundary_price INTEGER NOT NULL CHECK (boundary_price >= 0),
  plan_version INTEGER NOT NULL DEFAULT 1 CHECK (plan_version > 0),
  plan_hash TEXT NOT NULL CHECK (length(plan_hash) = 64),
  created_at TEXT NOT NULL
);
CREATE INDEX idx_trade_execution_batches_account
  ON trade_execution_batches (taker_account, created_at DESC, execution_no);
CREATE TABLE trade_returns (
  return_no TEXT PRIMARY KEY,
  business_no TEXT NOT NULL UNIQUE REFERENCES trades (business_no),
  fund_account TEXT NOT NULL REFERENCES accounts (fund_account),
  stock_code TEXT NOT NULL REFERENCES instruments (stock_code),
  return_amount INTEGER NOT NULL CHECK (return_amount > 0),
  original_price INTEGER NOT NULL CHECK (original_price > 0),
  return_price INTEGER NOT NULL CHECK (return_price > 0),
  return_balance INTEGER NOT NULL CHECK (return_balance > 0),
  service_fee INTEGER NOT NULL CHECK (service_fee >= 0),
  net_refund INTEGER NOT NULL CHECK (net_refund >= 0),
  returned_by TEXT NOT NULL DEFAULT 'customer',
  created_at TEXT NOT NULL,
  CHECK (return_balance = return_price * return_amount),
  CHECK (net_refund = return_balance - service_fee)
);
CREATE INDEX idx_trade_returns_account_time
  ON trade_returns (fund_account, created_at DESC, return_no DESC);
CREATE INDEX idx_trade_returns_stock_time
  ON trade_returns (stock_code, created_at DESC, return_no DESC);
CREATE TABLE idempotency_records (
  scope TEXT NOT NULL,
  request_key TEXT NOT NULL,
  request_hash TEXT NOT NULL,
  response_json TEXT NOT NULL,
  created_at TEXT NOT NULL,
  PRIMARY KEY (scope, request_key)
);
CREATE TABLE market_control (
  id INTEGER PRIMARY KEY CHECK (id = 1),
  trading_enabled INTEGER NOT NULL DEFAULT 1,
  allow_weekends INTEGER NOT NULL DEFAULT 1,
  session_start TEXT NOT NULL DEFAULT '00:00',
  session_end TEXT NOT NULL DEFAULT '23:59',
  timezone TEXT NOT NULL DEFAULT 'Asia/Shanghai',
  updated_at TEXT NOT NULL
);
CREATE TABLE trading_calendar (
  business_date TEXT PRIMARY KEY,
  is_open INTEGER NOT NULL CHECK (is_open IN (0, 1)),
  name TEXT NOT NULL DEFAULT '',
  session_start TEXT,
  session_end TEXT,
  updated_by TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_trading_calendar_date ON trading_calendar (business_date DESC);
CREATE TABLE asset_ledger_entries (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  batch_no TEXT NOT NULL,
  event_type TEXT NOT NULL,
  reference_no TEXT NOT NULL DEFAULT '',
  fund_account TEXT NOT NULL,
  stock_code TEXT NOT NULL DEFAULT '',
  asset_type TEXT NOT NULL CHECK (asset_type IN (
    'CASH_AVAILABLE', 'CASH_FROZEN',
    'POSITION_CURRENT', 'POSITION_AVAILABLE', 'POSITION_FROZEN', 'POSITION_UNRECEIVED'
  )),
  delta INTEGER NOT NULL,
  balance_after INTEGER NOT NULL CHECK (balance_after >= 0),
  previous_hash TEXT NOT NULL,
  entry_hash TEXT NOT NULL UNIQUE,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_asset_ledger_account_time
  ON asset_ledger_entries (fund_account, created_at DESC, id DESC);
CREATE INDEX idx_asset_ledger_reference ON asset_ledger_entries (event_type, reference_no, id);
CREATE INDEX idx_asset_ledger_account_order ON asset_ledger_entries (fund_account, id);
CREATE INDEX idx_asset_ledger_account_reference ON asset_ledger_entries (fund_account, reference_no);
CREATE INDEX idx_asset_ledger_balance ON asset_ledger_entries (fund_account, asset_type, id);
CREATE INDEX idx_asset_ledger_batch ON asset_ledger_entries (batch_no, fund_account, asset_type);
CREATE TABLE integration_outbox (
  event_no TEXT PRIMARY KEY,
  topic TEXT NOT NULL,
  aggregate_type TEXT NOT NULL,
  aggregate_id TEXT NOT NULL,
  payload_json TEXT NOT NULL,
  payload_hash TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('PENDING', 'PROCESSING', 'FAILED', 'DELIVERED', 'DEAD')),
  attempt_count INTEGER NOT NULL DEFAULT 0,
  next_attempt_at TEXT NOT NULL,
  processing_started_at TEXT,
  last_error TEXT,
  created_at TEXT NOT NULL,
  delivered_at TEXT
);
CREATE INDEX idx_integration_outbox_delivery
  ON integration_outbox (status, next_attempt_at, created_at);
CREATE INDEX idx_integration_outbox_aggregate
  ON integration_outbox (aggregate_type, aggregate_id, created_at);
CREATE TABLE admin_users (
  username TEXT PRIMARY KEY,
  display_name TEXT NOT NULL,
  role TEXT NOT NULL CHECK (role IN ('SUPER_ADMIN', 'OPERATOR', 'REVIEWER', 'AUDITOR')),
  api_key_hash TEXT NOT NULL UNIQUE,
  enabled INTEGER NOT NULL DEFAULT 1 CHECK (enabled IN (0, 1)),
  system_managed INTEGER NOT NULL DEFAULT 0 CHECK (system_managed IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_admin_users_role ON admin_users (role, enabled, username);
CREATE TABLE admin_audit_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  actor TEXT NOT NULL,
  action TEXT NOT NULL,
  target TEXT NOT NULL DEFAULT '',
  outcome TEXT NOT NULL CHECK (outcome IN ('SUCCESS', 'REJECTED', 'DENIED')),
  request_method TEXT NOT NULL,
  request_path TEXT NOT NULL,
  detail_json TEXT NOT NULL DEFAULT '{}',
  error_code TEXT,
  error_message TEXT,
  previous_hash TEXT NOT NULL DEFAULT '',
  event_hash TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX idx_admin_audit_events_time ON admin_audit_events (created_at DESC, id DESC);
CREATE INDEX idx_admin_audit_events_actor_time ON admin_audit_events (actor, created_at DESC, id DESC);
CREATE INDEX idx_admin_audit_events_action_time ON admin_audit_events (action, created_at DESC, id DESC);
CREATE INDEX idx_admin_audit_events_outcome_time
  ON admin_audit_events (outcome, created_at DESC, id DESC);
CREATE TABLE admin_approval_requests (
  request_no TEXT PRIMARY KEY,
  action TEXT NOT NULL,
  target TEXT NOT NULL DEFAULT '',
  payload_json TEXT NOT NULL,
  payload_hash TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('PENDING', 'APPROVED', 'REJECTED', 'EXECUTING', 'EXECUTED', 'FAILED')),
  requested_by TEXT NOT NULL,
  reviewed_by TEXT,
  review_note TEXT,
  requested_at TEXT NOT NULL,
  reviewed_at TEXT,
  executed_by TEXT,
  execution_started_at TEXT,
  executed_at TEXT,
  error_code TEXT,
  error_message TEXT
);
CREATE INDEX idx_admin_approval_status_time
  ON admin_approval_requests (status, requested_at DESC, request_no DESC);
CREATE TABLE daily_reconciliations (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  business_date TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('PASSED', 'FAILED')),
  audit_json TEXT NOT NULL,
  ledger_head_hash TEXT NOT NULL,
  ledger_entry_count INTEGER NOT NULL,
  account_count INTEGER NOT NULL,
  position_count INTEGER NOT NULL,
  trade_count INTEGER NOT NULL,
  total_cash INTEGER NOT NULL,
  total_market_value INTEGER NOT NULL,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_daily_reconciliations_date ON daily_reconciliations (business_date DESC, id DESC);
CREATE TABLE business_day_settlements (
  settlement_no TEXT PRIMARY KEY,
  business_date TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL CHECK (status IN ('CLOSED', 'FAILED')),
  reconciliation_id INTEGER NOT NULL,
  cancelled_entrust_count INTEGER NOT NULL,
  released_cash INTEGER NOT NULL,
  released_position INTEGER NOT NULL,
  trade_count INTEGER NOT NULL,
  trade_balance INTEGER NOT NULL,
  buyer_fees INTEGER NOT NULL,
  seller_fees INTEGER NOT NULL,
  ledger_entry_count INTEGER NOT NULL,
  ledger_head_hash TEXT NOT NULL,
  requested_by TEXT NOT NULL,
  reviewed_by TEXT NOT NULL,
  executed_by TEXT NOT NULL,
  summary_json TEXT NOT NULL,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_business_day_settlements_date
  ON business_day_settlements (business_date DESC, created_at DESC);
CREATE TABLE settlement_statements (
  statement_no TEXT PRIMARY KEY,
  settlement_no TEXT NOT NULL,
  business_date TEXT NOT NULL,
  fund_account TEXT NOT NULL,
  payload_json TEXT NOT NULL,
  payload_hash TEXT NOT NULL,
  created_at TEXT NOT NULL,
  UNIQUE (settlement_no, fund_account)
);
CREATE INDEX idx_settlement_statements_batch_account
  ON settlement_statements (settlement_no, fund_account);
CREATE TABLE risk_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  operation TEXT NOT NULL,
  fund_account TEXT NOT NULL DEFAULT '',
  stock_code TEXT NOT NULL DEFAULT '',
  reference_no TEXT NOT NULL DEFAULT '',
  error_code TEXT NOT NULL,
  error_message TEXT NOT NULL,
  request_json TEXT NOT NULL DEFAULT '{}',
  created_at TEXT NOT NULL
);
CREATE INDEX idx_risk_events_time ON risk_events (created_at DESC, id DESC);
CREATE INDEX idx_risk_events_account_time ON risk_events (fund_account, created_at DESC, id DESC);
CREATE TABLE backup_records (
  backup_no TEXT PRIMARY KEY,
  file_name TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL CHECK (status IN ('VALID', 'INVALID')),
  byte_size INTEGER NOT NULL,
  checksum TEXT NOT NULL,
  integrity_result TEXT NOT NULL,
  created_by TEXT NOT NULL,
  created_at TEXT NOT NULL,
  validated_at TEXT NOT NULL
);
CREATE INDEX idx_backup_records_time ON backup_records (created_at DESC, backup_no DESC);
CREATE TABLE operational_alerts (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  alert_code TEXT NOT NULL,
  severity TEXT NOT NULL CHECK (severity IN ('INFO', 'WARNING', 'CRITICAL')),
  target TEXT NOT NULL DEFAULT '',
  message TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('OPEN', 'RESOLVED')),
  details_json TEXT NOT NULL DEFAULT '{}',
  first_seen_at TEXT NOT NULL,
  last_seen_at TEXT NOT NULL,
  resolved_at TEXT
);
CREATE INDEX idx_operational_alerts_status_time
  ON operational_alerts (status, last_seen_at DESC, id DESC);
CREATE TABLE admin_work_items (
  work_no TEXT PRIMARY KEY,
  title TEXT NOT NULL,
  category TEXT NOT NULL CHECK (category IN ('OPERATIONS', 'REVIEW', 'AUDIT', 'SYSTEM')),
  priority TEXT NOT NULL CHECK (priority IN ('P0', 'P1', 'P2', 'P3')),
  status TEXT NOT NULL CHECK (status IN ('OPEN', 'IN_PROGRESS', 'BLOCKED', 'COMPLETED', 'CANCELLED')),
  owner_role TEXT NOT NULL CHECK (owner_role IN ('ALL', 'SUPER_ADMIN', 'OPERATOR', 'REVIEWER', 'AUDITOR')),
  assignee TEXT NOT NULL DEFAULT '',
  reference_type TEXT NOT NULL DEFAULT '',
  reference_no TEXT NOT NULL DEFAULT '',
  source_key TEXT NOT NULL DEFAULT '',
  auto_managed INTEGER NOT NULL DEFAULT 0 CHECK (auto_managed IN (0, 1)),
  description TEXT NOT NULL DEFAULT '',
  response_due_at TEXT,
  due_at TEXT,
  first_claimed_at TEXT,
  escalation_level INTEGER NOT NULL DEFAULT 0 CHECK (escalation_level >= 0),
  escalated_at TEXT,
  resolution TEXT NOT NULL DEFAULT '',
  created_by TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  completed_at TEXT
);
CREATE INDEX idx_admin_work_items_role_status
  ON admin_work_items (owner_role, status, priority, due_at, updated_at DESC);
CREATE INDEX idx_admin_work_items_assignee ON admin_work_items (assignee, status, updated_at DESC);
CREATE TABLE admin_work_item_notes (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  work_no TEXT NOT NULL REFERENCES admin_work_items (work_no) ON DELETE CASCADE,
  author TEXT NOT NULL,
  note TEXT NOT NULL,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_admin_work_item_notes_time ON admin_work_item_notes (work_no, created_at DESC, id DESC);
CREATE TABLE admin_work_item_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  work_no TEXT NOT NULL REFERENCES admin_work_items (work_no) ON DELETE CASCADE,
  action TEXT NOT NULL,
  actor TEXT NOT NULL,
  from_status TEXT NOT NULL DEFAULT '',
  to_status TEXT NOT NULL DEFAULT '',
  from_assignee TEXT NOT NULL DEFAULT '',
  to_assignee TEXT NOT NULL DEFAULT '',
  note TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX idx_admin_work_item_events_time ON admin_work_item_events (work_no, created_at ASC, id ASC);
CREATE TABLE admin_work_item_evidence (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  work_no TEXT NOT NULL REFERENCES admin_work_items (work_no) ON DELETE CASCADE,
  source_type TEXT NOT NULL,
  source_key TEXT NOT NULL,
  payload_json TEXT NOT NULL,
  payload_hash TEXT NOT NULL,
  captured_by TEXT NOT NULL,
  captured_at TEXT NOT NULL,
  UNIQUE (work_no, payload_hash)
);
CREATE INDEX idx_admin_work_item_evidence_time
  ON admin_work_item_evidence (work_no, captured_at DESC, id DESC);
CREATE TABLE admin_work_item_evidence_reviews (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  review_no TEXT NOT NULL UNIQUE,
  evidence_id INTEGER NOT NULL REFERENCES admin_work_item_evidence (id) ON DELETE CASCADE,
  work_no TEXT NOT NULL REFERENCES admin_work_items (work_no) ON DELETE CASCADE,
  reviewer TEXT NOT NULL,
  decision TEXT NOT NULL CHECK (decision IN ('VERIFIED', 'REJECTED')),
  observed_hash TEXT NOT NULL,
  note TEXT NOT NULL,
  review_hash TEXT NOT NULL UNIQUE,
  reviewed_at TEXT NOT NULL
);
CREATE INDEX idx_admin_work_item_evidence_reviews_time
  ON admin_work_item_evidence_reviews (evidence_id, reviewed_at DESC, id DESC);
CREATE TABLE admin_work_item_evidence_remediations (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  remediation_no TEXT NOT NULL UNIQUE,
  evidence_id INTEGER NOT NULL REFERENCES admin_work_item_evidence (id) ON DELETE CASCADE,
  source_work_no TEXT NOT NULL REFERENCES admin_work_items (work_no) ON DELETE CASCADE,
  remediation_work_no TEXT NOT NULL UNIQUE REFERENCES admin_work_items (work_no) ON DELETE CASCADE,
  triggered_review_no TEXT NOT NULL REFERENCES admin_work_item_evidence_reviews (review_no),
  resolved_review_no TEXT REFERENCES admin_work_item_evidence_reviews (review_no),
  status TEXT NOT NULL CHECK (status IN ('OPEN', 'READY_FOR_REVIEW', 'RESOLVED')),
  created_at TEXT NOT NULL,
  resolved_at TEXT
);
CREATE INDEX idx_admin_work_item_evidence_remediations_source
  ON admin_work_item_evidence_remediations (source_work_no, evidence_id, status, id DESC);
CREATE TABLE admin_shift_schedules (
  schedule_no TEXT PRIMARY KEY,
  shift_date TEXT NOT NULL,
  shift_code TEXT NOT NULL CHECK (shift_code IN ('DAY', 'EVENING', 'NIGHT', 'CUSTOM')),
  shift_label TEXT NOT NULL,
  owner_role TEXT NOT NULL CHECK (owner_role IN ('SUPER_ADMIN', 'OPERATOR', 'REVIEWER', 'AUDITOR')),
  assignee TEXT NOT NULL,
  backup_user TEXT NOT NULL DEFAULT '',
  start_at TEXT NOT NULL,
  end_at TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('PLANNED', 'ACTIVE', 'HANDOVER', 'COMPLETED', 'CANCELLED')),
  notes TEXT NOT NULL DEFAULT '',
  handover_no TEXT NOT NULL DEFAULT '',
  created_by TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  cancelled_by TEXT NOT NULL DEFAULT '',
  cancel_reason TEXT NOT NULL DEFAULT '',
  cancelled_at TEXT
);
CREATE INDEX idx_admin_shift_schedules_role_time
  ON admin_shift_schedules (owner_role, start_at, end_at, status);
CREATE INDEX idx_admin_shift_schedules_assignee_time
  ON admin_shift_schedules (assignee, backup_user, start_at, end_at, status);
CREATE TABLE admin_shift_schedule_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  schedule_no TEXT NOT NULL REFERENCES admin_shift_schedules (schedule_no) ON DELETE CASCADE,
  action TEXT NOT NULL CHECK (
  action IN ('CREATE', 'START', 'COMPLETE', 'CANCEL', 'LINK_HANDOVER', 'COMPLETE_HANDOVER', 'RELEASE_HANDOVER')
  ),
  actor TEXT NOT NULL,
  note TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX idx_admin_shift_schedule_events_time
  ON admin_shift_schedule_events (schedule_no, created_at, id);
CREATE TABLE admin_shift_checklist_items (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  schedule_no TEXT NOT NULL REFERENCES admin_shift_schedules (schedule_no) ON DELETE CASCADE,
  item_code TEXT NOT NULL,
  title TEXT NOT NULL,
  required INTEGER NOT NULL DEFAULT 1 CHECK (required IN (0, 1)),
  status TEXT NOT NULL DEFAULT 'PENDING' CHECK (status IN ('PENDING', 'DONE', 'SKIPPED')),
  result TEXT NOT NULL DEFAULT 'PENDING' CHECK (result IN ('PENDING', 'NORMAL', 'SKIPPED', 'ISSUE')),
  issue_priority TEXT NOT NULL DEFAULT '' CHECK (issue_priority IN ('', 'P0', 'P1', 'P2', 'P3')),
  work_no TEXT NOT NULL DEFAULT '',
  note TEXT NOT NULL DEFAULT '',
  completed_by TEXT NOT NULL DEFAULT '',
  completed_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (schedule_no, item_code)
);
CREATE INDEX idx_admin_shift_checklist_status
  ON admin_shift_checklist_items (schedule_no, status, required, id);
CREATE TABLE admin_shift_handovers (
  handover_no TEXT PRIMARY KEY,
  schedule_no TEXT NOT NULL DEFAULT '',
  shift_code TEXT NOT NULL CHECK (shift_code IN ('DAY', 'EVENING', 'NIGHT', 'CUSTOM')),
  shift_label TEXT NOT NULL,
  owner_role TEXT NOT NULL CHECK (owner_role IN ('SUPER_ADMIN', 'OPERATOR', 'REVIEWER', 'AUDITOR')),
  from_user TEXT NOT NULL,
  to_user TEXT NOT NULL DEFAULT '',
  status TEXT NOT NULL CHECK (status IN ('OPEN', 'ACCEPTED', 'CANCELLED')),
  summary TEXT NOT NULL,
  snapshot_json TEXT NOT NULL DEFAULT '[]',
  open_task_count INTEGER NOT NULL DEFAULT 0 CHECK (open_task_count >= 0),
  overdue_task_count INTEGER NOT NULL DEFAULT 0 CHECK (overdue_task_count >= 0),
  escalated_task_count INTEGER NOT NULL DEFAULT 0 CHECK (escalated_task_count >= 0),
  accepted_by TEXT NOT NULL DEFAULT '',
  acceptance_note TEXT NOT NULL DEFAULT '',
  accepted_at TEXT,
  cancelled_by TEXT NOT NULL DEFAULT '',
  cancel_reason TEXT NOT NULL DEFAULT '',
  cancelled_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_admin_shift_handovers_role_status
  ON admin_shift_handovers (owner_role, status, created_at DESC);
CREATE INDEX idx_admin_shift_handovers_receiver
  ON admin_shift_handovers (to_user, status, created_at DESC);
CREATE TABLE admin_shift_handover_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  handover_no TEXT NOT NULL REFERENCES admin_shift_handovers (handover_no) ON DELETE CASCADE,
  action TEXT NOT NULL CHECK (action IN ('CREATE', 'ACCEPT', 'CANCEL')),
  actor TEXT NOT NULL,
  note TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX idx_admin_shift_handover_events_time
  ON admin_shift_handover_events (handover_no, created_at, id);
CREATE UNIQUE INDEX idx_admin_audit_events_hash
    ON admin_audit_events (event_hash) WHERE event_hash <> ''
  ;
CREATE UNIQUE INDEX idx_admin_work_items_source_key
  ON admin_work_items (source_key) WHERE source_key <> '';
CREATE INDEX idx_trades_execution_no
  ON trades (execution_no, created_at, business_no) WHERE execution_no <> '';
CREATE INDEX idx_admin_work_items_sla
  ON admin_work_items (status, escalation_level, response_due_at, due_at);
CREATE INDEX idx_admin_shift_handovers_schedule
  ON admin_shift_handovers (schedule_no) WHERE schedule_no <> '';
CREATE INDEX idx_admin_shift_checklist_work
  ON admin_shift_checklist_items (work_no) WHERE work_no <> '';
CREATE TABLE team_members (
  member_id TEXT PRIMARY KEY,
  parent_id TEXT REFERENCES team_members(member_id),
  member_name TEXT NOT NULL,
  member_role TEXT NOT NULL,
  network_level INTEGER NOT NULL CHECK (network_level >= 0),
  region TEXT NOT NULL DEFAULT '',
  city TEXT NOT NULL DEFAULT '',
  mobile_masked TEXT NOT NULL DEFAULT '',
  fund_account TEXT NOT NULL DEFAULT '',
  member_status TEXT NOT NULL CHECK (member_status IN ('ACTIVE', 'PENDING', 'DORMANT', 'SUSPENDED')),
  kyc_status TEXT NOT NULL CHECK (kyc_status IN ('VERIFIED', 'PENDING', 'REJECTED')),
  risk_level TEXT NOT NULL CHECK (risk_level IN ('LOW', 'MEDIUM', 'HIGH')),
  available_balance INTEGER NOT NULL DEFAULT 0 CHECK (available_balance >= 0),
  frozen_balance INTEGER NOT NULL DEFAULT 0 CHECK (frozen_balance >= 0),
  cumulative_inflow INTEGER NOT NULL DEFAULT 0 CHECK (cumulative_inflow >= 0),
  cumulative_outflow INTEGER NOT NULL DEFAULT 0 CHECK (cumulative_outflow >= 0),
  pending_settlement INTEGER NOT NULL DEFAULT 0 CHECK (pending_settlement >= 0),
  avatar_color TEXT NOT NULL DEFAULT '#315b72',
  tags TEXT NOT NULL DEFAULT '',
  joined_at TEXT NOT NULL,
  last_active_at TEXT NOT NULL,
  created_at TEXT NOT NULL
);
CREATE INDEX idx_team_members_parent ON team_members(parent_id, member_status, member_id);
CREATE INDEX idx_team_members_region ON team_members(region, city, member_id);
CREATE TABLE team_account_links (
  fund_account TEXT PRIMARY KEY,
  member_id TEXT NOT NULL REFERENCES team_members(member_id) ON DELETE CASCADE,
  link_type TEXT NOT NULL DEFAULT 'PRIMARY' CHECK (link_type IN ('PRIMARY', 'DEMO_ALIAS')),
  created_at TEXT NOT NULL
);
CREATE INDEX idx_team_account_links_member ON team_account_links(member_id, fund_account);
CREATE TABLE team_daily_metrics (
  member_id TEXT NOT NULL REFERENCES team_members(member_id) ON DELETE CASCADE,
  stat_date TEXT NOT NULL,
  turnover INTEGER NOT NULL DEFAULT 0 CHECK (turnover >= 0),
  inflow INTEGER NOT NULL DEFAULT 0 CHECK (inflow >= 0),
  outflow INTEGER NOT NULL DEFAULT 0 CHECK (outflow >= 0),
  commission INTEGER NOT NULL DEFAULT 0 CHECK (commission >= 0),
  order_count INTEGER NOT NULL DEFAULT 0 CHECK (order_count >= 0),
  active INTEGER NOT NULL DEFAULT 0 CHECK (active IN (0, 1)),
  PRIMARY KEY (member_id, stat_date)
);
CREATE INDEX idx_team_daily_metrics_date ON team_daily_metrics(stat_date, member_id);
CREATE TABLE team_alerts (
  alert_no TEXT PRIMARY KEY,
  member_id TEXT NOT NULL REFERENCES team_members(member_id),
  severity TEXT NOT NULL CHECK (severity IN ('HIGH', 'MEDIUM', 'LOW')),
  alert_type TEXT NOT NULL,
  title TEXT NOT NULL,
  description TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('OPEN', 'ACKNOWLEDGED', 'RESOLVED')),
  created_at TEXT NOT NULL
);
CREATE INDEX idx_team_alerts_status_time ON team_alerts(status, created_at DESC, alert_no DESC);
CREATE TABLE team_alert_events (
  event_no TEXT PRIMARY KEY,
  alert_no TEXT NOT NULL REFERENCES team_alerts(alert_no) ON DELETE CASCADE,
  actor_member_id TEXT NOT NULL REFERENCES team_members(member_id),
  from_status TEXT NOT NULL DEFAULT '',
  to_status TEXT NOT NULL CHECK (to_status IN ('OPEN', 'ACKNOWLEDGED', 'RESOLVED')),
  note TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX idx_team_alert_events_alert_time
  ON team_alert_events(alert_no, created_at DESC, event_no DESC);
CREATE TABLE team_goals (
  goal_id TEXT PRIMARY KEY,
  leader_id TEXT NOT NULL REFERENCES team_members(member_id),
  goal_type TEXT NOT NULL CHECK (goal_type IN ('TURNOVER', 'COMMISSION', 'NEW_MEMBER', 'ACTIVE_RATE')),
  period_label TEXT NOT NULL,
  target_value INTEGER NOT NULL CHECK (target_value > 0),
  status TEXT NOT NULL DEFAULT 'ACTIVE' CHECK (status IN ('ACTIVE', 'COMPLETED', 'ARCHIVED')),
  created_at TEXT NOT NULL
);
CREATE INDEX idx_team_goals_leader_period ON team_goals(leader_id, status, period_label);
CREATE TABLE team_goal_events (
  event_no TEXT PRIMARY KEY,
  goal_id TEXT NOT NULL REFERENCES team_goals(goal_id) ON DELETE CASCADE,
  actor_member_id TEXT NOT NULL REFERENCES team_members(member_id),
  from_target_value INTEGER NOT NULL CHECK (from_target_value > 0),
  to_target_value INTEGER NOT NULL CHECK (to_target_value > 0),
  reason TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX idx_team_goal_events_goal_time
  ON team_goal_events(goal_id, created_at DESC, event_no DESC);
CREATE TABLE team_dividend_schemes (
  scheme_no TEXT PRIMARY KEY,
  root_member_id TEXT NOT NULL REFERENCES team_members(member_id),
  period_label TEXT NOT NULL,
  scheme_version INTEGER NOT NULL CHECK (scheme_version > 0),
  basis_type TEXT NOT NULL DEFAULT 'TURNOVER' CHECK (basis_type = 'TURNOVER'),
  level_0_rate_bp INTEGER NOT NULL CHECK (level_0_rate_bp BETWEEN 0 AND 2000),
  level_1_rate_bp INTEGER NOT NULL CHECK (level_1_rate_bp BETWEEN 0 AND 2000),
  level_2_rate_bp INTEGER NOT NULL CHECK (level_2_rate_bp BETWEEN 0 AND 2000),
  level_3_rate_bp INTEGER NOT NULL CHECK (level_3_rate_bp BETWEEN 0 AND 2000),
  plan_config_json TEXT NOT NULL DEFAULT '{}',
  status TEXT NOT NULL CHECK (status IN ('ACTIVE', 'ARCHIVED')),
  created_by TEXT NOT NULL REFERENCES team_members(member_id),
  change_reason TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL,
  UNIQUE (root_member_id, period_label, scheme_version)
);
CREATE INDEX idx_team_dividend_schemes_root_period
  ON team_dividend_schemes(root_member_id, period_label, status, scheme_version DESC);
CREATE UNIQUE INDEX idx_team_dividend_schemes_active
  ON team_dividend_schemes(root_member_id, period_label) WHERE status = 'ACTIVE';
CREATE TABLE team_operating_funnels (
  root_member_id TEXT NOT NULL REFERENCES team_members(member_id),
  period_label TEXT NOT NULL,
  contacted_count INTEGER NOT NULL DEFAULT 0 CHECK (contacted_count >= 0),
  converted_count INTEGER NOT NULL DEFAULT 0 CHECK (converted_count >= 0),
  previous_active_count INTEGER NOT NULL DEFAULT 0 CHECK (previous_active_count >= 0),
  retained_count INTEGER NOT NULL DEFAULT 0 CHECK (retained_count >= 0),
  buying_member_count INTEGER NOT NULL DEFAULT 0 CHECK (buying_member_count >= 0),
  repeat_buyer_count INTEGER NOT NULL DEFAULT 0 CHECK (repeat_buyer_count >= 0),
  updated_at TEXT NOT NULL,
  PRIMARY KEY (root_member_id, period_label)
);
CREATE TABLE team_action_tasks (
  task_id TEXT PRIMARY KEY,
  scope_root_id TEXT NOT NULL REFERENCES team_members(member_id),
  source_type TEXT NOT NULL CHECK (source_type IN ('GOAL', 'RISK', 'PEOPLE', 'DIAGNOSTIC', 'OPERATIONS')),
  source_ref TEXT NOT NULL DEFAULT '',
  title TEXT NOT NULL,
  description TEXT NOT NULL DEFAULT '',
  priority TEXT NOT NULL CHECK (priority IN ('HIGH', 'MEDIUM', 'LOW')),
  owner_member_id TEXT NOT NULL REFERENCES team_members(member_id),
  due_at TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('TODO', 'IN_PROGRESS', 'COMPLETED')),
  completion_note TEXT NOT NULL DEFAULT '',
  completed_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_team_action_tasks_owner_status
  ON team_action_tasks(owner_member_id, status, due_at, priority);
CREATE INDEX idx_team_action_tasks_scope ON team_action_tasks(scope_root_id, status, updated_at DESC);
CREATE TABLE team_action_events (
  event_no TEXT PRIMARY KEY,
  task_id TEXT NOT NULL REFERENCES team_action_tasks(task_id) ON DELETE CASCADE,
  actor_member_id TEXT NOT NULL REFERENCES team_members(member_id),
  from_status TEXT NOT NULL DEFAULT '',
  to_status TEXT NOT NULL CHECK (to_status IN ('TODO', 'IN_PROGRESS', 'COMPLETED')),
  note TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX idx_team_action_events_task_time
  ON team_action_events(task_id, created_at DESC, event_no DESC);
CREATE TABLE team_announcements (
  announcement_no TEXT PRIMARY KEY,
  audience_root_id TEXT NOT NULL REFERENCES team_members(member_id),
  category TEXT NOT NULL CHECK (category IN ('POLICY', 'CAMPAIGN', 'TRAINING', 'NOTICE')),
  priority TEXT NOT NULL DEFAULT 'NORMAL' CHECK (priority IN ('PINNED', 'NORMAL')),
  title TEXT NOT NULL,
  summary TEXT NOT NULL,
  published_by TEXT NOT NULL,
  is_read INTEGER NOT NULL DEFAULT 0 CHECK (is_read IN (0, 1)),
  published_at TEXT NOT NULL
);
CREATE INDEX idx_team_announcements_audience_time
  ON team_announcements(audience_root_id, priority, published_at DESC);
CREATE TABLE team_announcement_reads (
  announcement_no TEXT NOT NULL REFERENCES team_announcements(announcement_no) ON DELETE CASCADE,
  reader_member_id TEXT NOT NULL REFERENCES team_members(member_id),
  read_at TEXT NOT NULL,
  PRIMARY KEY (announcement_no, reader_member_id)
);
CREATE INDEX idx_team_announcement_reads_reader_time
  ON team_announcement_reads(reader_member_id, read_at DESC, announcement_no);
CREATE TABLE team_member_events (
  event_no TEXT PRIMARY KEY,
  member_id TEXT NOT NULL REFERENCES team_members(member_id) ON DELETE CASCADE,
  event_type TEXT NOT NULL
    CHECK (event_type IN ('JOIN', 'ACTIVE', 'TRADE', 'FUND_IN', 'FUND_OUT', 'KYC', 'RISK', 'TEAM_UPDATE')),
  title TEXT NOT NULL,
  description TEXT NOT NULL DEFAULT '',
  amount INTEGER NOT NULL DEFAULT 0,
  reference_no TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX idx_team_member_events_member_time
  ON team_member_events(member_id, created_at DESC, event_no DESC);
CREATE TABLE team_member_followups (
  followup_no TEXT PRIMARY KEY,
  scope_root_id TEXT NOT NULL REFERENCES team_members(member_id),
  member_id TEXT NOT NULL REFERENCES team_members(member_id) ON DELETE CASCADE,
  owner_member_id TEXT NOT NULL REFERENCES team_members(member_id),
  followup_type TEXT NOT NULL
    CHECK (followup_type IN ('BUSINESS', 'TRAINING', 'REACTIVATION', 'KYC', 'RISK_REVIEW', 'CARE')),
  objective TEXT NOT NULL,
  note TEXT NOT NULL DEFAULT '',
  scheduled_at TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('PLANNED', 'COMPLETED', 'CANCELLED')),
  result TEXT NOT NULL DEFAULT '',
  next_followup_at TEXT,
  completed_at TEXT,
  created_by TEXT NOT NULL REFERENCES team_members(member_id),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_team_member_followups_member_time
  ON team_member_followups(member_id, scheduled_at DESC, followup_no DESC);
CREATE INDEX idx_team_member_followups_owner_status
  ON team_member_followups(owner_member_id, status, scheduled_at, followup_no);
CREATE TABLE team_fund_observations (
  observation_no TEXT PRIMARY KEY,
  scope_root_id TEXT NOT NULL REFERENCES team_members(member_id),
  member_id TEXT NOT NULL REFERENCES team_members(member_id) ON DELETE CASCADE,
  owner_member_id TEXT NOT NULL REFERENCES team_members(member_id),
  observation_type TEXT NOT NULL
    CHECK (observation_type IN ('FLOW', 'FREEZE', 'CONCENTRATION', 'SETTLEMENT', 'ROUTINE')),
  objective TEXT NOT NULL,
  note TEXT NOT NULL DEFAULT '',
  review_at TEXT NOT NULL,
  status TEXT NOT NULL CHECK (status IN ('WATCHING', 'RESOLVED', 'CANCELLED')),
  conclusion TEXT NOT NULL DEFAULT '',
  closed_at TEXT,
  created_by TEXT NOT NULL REFERENCES team_members(member_id),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_team_fund_observations_member_status
  ON team_fund_observations(member_id, status, review_at, observation_no);
CREATE INDEX idx_team_fund_observations_owner_status
  ON team_fund_observations(owner_member_id, status, review_at, observation_no);
CREATE TABLE team_fund_observation_events (
  event_no TEXT PRIMARY KEY,
  observation_no TEXT NOT NULL REFERENCES team_fund_observations(observation_no) ON DELETE CASCADE,
  actor_member_id TEXT NOT NULL REFERENCES team_members(member_id),
  from_status TEXT NOT NULL DEFAULT '',
  to_status TEXT NOT NULL CHECK (to_status IN ('WATCHING', 'RESOLVED', 'CANCELLED')),
  note TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX idx_team_fund_observation_events_time
  ON team_fund_observation_events(observation_no, created_at DESC, event_no DESC);
CREATE TABLE team_access_identities (
  identity_id TEXT PRIMARY KEY,
  member_id TEXT NOT NULL REFERENCES team_members(member_id),
  display_name TEXT NOT NULL,
  access_role TEXT NOT NULL CHECK (access_role IN ('TEAM_LEADER', 'BRANCH_LEADER')),
  key_hash TEXT NOT NULL UNIQUE,
  active INTEGER NOT NULL DEFAULT 1 CHECK (active IN (0, 1)),
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX idx_team_access_identities_member
  ON team_access_identities(member_id, active, identity_id);
CREATE TABLE team_access_sessions (
  session_id TEXT PRIMARY KEY,
  identity_id TEXT NOT NULL REFERENCES team_access_identities(identity_id),
  token_hash TEXT NOT NULL UNIQUE,
  last_scope_member_id TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL,
  last_seen_at TEXT NOT NULL,
  expires_at TEXT NOT NULL,
  revoked_at TEXT
);
CREATE INDEX idx_team_access_sessions_token
  ON team_access_sessions(token_hash, expires_at, revoked_at);
CREATE INDEX idx_team_access_sessions_identity ON team_access_sessions(identity_id, created_at DESC);
CREATE TABLE team_access_events (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  identity_id TEXT NOT NULL DEFAULT '',
  member_id TEXT NOT NULL DEFAULT '',
  action TEXT NOT NULL CHECK (action IN ('LOGIN_SUCCESS', 'SCOPE_VIEW', 'ACCESS_DENIED')),
  scope_member_id TEXT NOT NULL DEFAULT '',
  created_at TEXT NOT NULL
);
CREATE INDEX idx_team_access_events_identity_time
  ON team_access_events(identity_id, created_at DESC, id DESC);
CREATE TABLE team_network_changes (
  change_no TEXT PRIMARY KEY,
  member_id TEXT NOT NULL REFERENCES team_members(member_id),
  old_parent_id TEXT REFERENCES team_members(member_id),
  new_parent_id TEXT NOT NULL REFERENCES team_members(member_id),
  old_level INTEGER NOT NULL CHECK (old_level >= 0),
  new_level INTEGER NOT NULL CHECK (new_level >= 0),
  level_delta INTEGER NOT NULL,
  subtree_member_count INTEGER NOT NULL CHECK (subtree_member_count > 0),
  risk_level TEXT NOT NULL CHECK (risk_level IN ('LOW', 'MEDIUM', 'HIGH')),
  reassigned_record_count INTEGER NOT NULL DEFAULT 0 CHECK (reassigned_record_count >= 0),
  reason TEXT NOT NULL,
  preview_hash TEXT NOT NULL,
  changed_by TEXT NOT NULL,
  changed_at TEXT NOT NULL
);
CREATE INDEX idx_team_network_changes_member_time
  ON team_network_changes(member_id, changed_at DESC, change_no DESC);
