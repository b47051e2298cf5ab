import { DomainError, failureOf } from '../../domain/errors.ts';
import { type JsonText, jsonText } from '../json-text.ts';

const SUCCEEDED = { is_success: 'true', error_no: '0', error_info: '' } as const;

type Success<Fields> = typeof SUCCEEDED & Fields;
export type FailureEnvelope = ReturnType<typeof failure>;

export const success = <Fields extends object>(fields: Fields): Success<Fields> => ({ ...SUCCEEDED, ...fields });

export const jsonData = <Value>(value: Value) => success({ data: jsonText(value) });

/** Some endpoints leave `data` out when there is no row. */
export const jsonDataUnlessEmpty = <Row>(rows: Row[]): Success<{ data?: JsonText<Row[]> }> =>
  rows.length > 0 ? jsonData(rows) : success({});

/** A record answered twice: as the envelope's own fields, and as a list of one in `data`. */
export const fieldsAndData = <Fields extends object>(fields: Fields) =>
  success({ ...fields, data: jsonText([fields]) });

export function failure(error: unknown) {
  const message = failureOf(error).message || '服务器内部错误';
  return {
    is_success: 'false' as const,
    error_no: error instanceof DomainError ? error.code : '-1',
    error_info: message,
    error_msg: message,
  };
}
