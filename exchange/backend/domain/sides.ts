import { DomainError } from './errors.ts';
import { textOf } from './input.ts';

export type Side = 'BUY' | 'SELL';

/** The side of a listing (`otc_prop`), where "1" is a buy. */
export function sideFromProp(value: unknown): Side {
  const code = textOf(value).toUpperCase();
  if (['1', '0B0', 'BUY'].includes(code)) return 'BUY';
  if (['2', '0S0', 'SELL'].includes(code)) return 'SELL';
  throw new DomainError('INVALID_SIDE', 'otc_prop 必须为 1（举牌）或 2（委拍）');
}

/** The side of a taker (`entrust_bs`), where "1" is a sell. */
export function actionSide(value: unknown): Side {
  const code = textOf(value).toUpperCase();
  if (['2', 'BUY'].includes(code)) return 'BUY';
  if (['1', 'SELL'].includes(code)) return 'SELL';
  throw new DomainError('INVALID_ENTRUST_BS', 'entrust_bs 必须为 2（购）或 1（售）');
}

export const propFromSide = (side: string): '0B0' | '0S0' => (side === 'BUY' ? '0B0' : '0S0');

export const oppositeSide = (side: Side): Side => (side === 'BUY' ? 'SELL' : 'BUY');
