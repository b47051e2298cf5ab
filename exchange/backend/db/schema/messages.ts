/*
 * Creates one table for public announcements and for messages to a single account, and types its
 * rows. A CHECK ties the two kinds to the account: NEWS_ANNOUNCE must have none, and the other
 * types must name one. Each kind has an index that lists it by send time, newest first.
 */
import type { MessageType } from '../../domain/message-rules.ts';

export const MESSAGES_SCHEMA = `
  CREATE TABLE IF NOT EXISTS user_messages (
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
  CREATE INDEX IF NOT EXISTS idx_user_messages_account_type_time
    ON user_messages (fund_account, message_type, gmt_send_time DESC, message_no DESC);
  CREATE INDEX IF NOT EXISTS idx_user_messages_public_time
    ON user_messages (message_type, gmt_send_time DESC, message_no DESC);
`;

export interface UserMessageRow {
  message_no: string;
  /**
   * The type comes from the domain rules, but the CHECK lists its values by hand, so a new type
   * needs both.
   */
  message_type: MessageType;
  /** Null for a public announcement. */
  fund_account: string | null;
  subject: string;
  message_text: string;
  reference_no: string;
  published_by: string;
  /**
   * One flag for the whole row, so on an announcement it cannot tell which account has read it.
   */
  is_read: number;
  /** Milliseconds since the epoch. */
  gmt_send_time: number;
  read_at: string | null;
  created_at: string;
}
