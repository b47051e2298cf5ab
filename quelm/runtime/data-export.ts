import { host } from '#runtime/bridge.ts';
import { toBase64 } from '#runtime/services/bytes.ts';

/** Hands the consumer a copy of their data as a file. */
export async function downloadConsumerData(): Promise<void> {
  try {
    const response = await fetch('/api/apps/quelm/v1/consumer-data/export');
    if (!response.ok) throw new Error('数据导出失败，请重试');
    host('download', { name: 'PAMU-data.json', mime: 'application/json', data: toBase64(await response.text()) });
  } catch (error) {
    host('notice', { text: error instanceof Error ? error.message : String(error) });
  }
}
