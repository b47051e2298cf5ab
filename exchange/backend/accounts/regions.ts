import { trimmed } from '../domain/input.ts';

/** Region names by code. */
type Regions = Record<string, string>;

/** The four levels that profiles and addresses store; "district" is the street or township. */
export type RegionCodes = Record<`${'province' | 'city' | 'county' | 'district'}_code`, string>;

/** The children of each region by its GB/T 2260 code; a street's code is its county's and three more digits. */
const REGION_CHILDREN: Readonly<Record<string, Readonly<Regions>>> = {
  ROOT: { 110000: '北京市', 310000: '上海市', 330000: '浙江省', 440000: '广东省', 510000: '四川省' },
  110000: { 110100: '北京市' },
  110100: { 110105: '朝阳区', 110108: '海淀区' },
  110105: { 110105001: '建外街道', 110105024: '望京街道' },
  110108: { 110108011: '中关村街道', 110108012: '海淀街道' },
  310000: { 310100: '上海市' },
  310100: { 310104: '徐汇区', 310115: '浦东新区' },
  310104: { 310104004: '徐家汇街道', 310104013: '漕河泾街道' },
  310115: { 310115004: '陆家嘴街道', 310115012: '金杨新村街道' },
  330000: { 330100: '杭州市', 330200: '宁波市' },
  330100: { 330106: '西湖区', 330108: '滨江区' },
  330106: { 330106002: '西湖街道', 330106010: '古荡街道' },
  330108: { 330108001: '西兴街道', 330108002: '长河街道' },
  330200: { 330203: '海曙区', 330212: '鄞州区' },
  330203: { 330203001: '南门街道' },
  330212: { 330212001: '下应街道' },
  440000: { 440100: '广州市', 440300: '深圳市' },
  440100: { 440104: '越秀区', 440106: '天河区' },
  440104: { 440104001: '洪桥街道' },
  440106: { 440106014: '珠吉街道', 440106021: '天河南街道' },
  440300: { 440303: '罗湖区', 440305: '南山区' },
  440303: { 440303001: '桂园街道' },
  440305: { 440305007: '粤海街道' },
  510000: { 510100: '成都市' },
  510100: { 510104: '锦江区', 510107: '武侯区' },
  510104: { 510104020: '春熙路街道' },
  510107: { 510107062: '桂溪街道' },
};

const REGION_NAMES = new Map(Object.values(REGION_CHILDREN).flatMap((children) => Object.entries(children)));

export const childRegions = (parentCode: unknown): Regions => ({ ...REGION_CHILDREN[trimmed(parentCode)] });

export const topLevelRegions = (): Regions => childRegions('ROOT');

export const regionCatalog = (): Record<string, Regions> =>
  Object.fromEntries(Object.keys(REGION_CHILDREN).map((parent) => [parent, childRegions(parent)]));

/** Empty for a code that the table does not hold; such codes are stored all the same. */
const regionName = (code: unknown): string => REGION_NAMES.get(trimmed(code)) ?? '';

const regionPath = (...codes: unknown[]): string => codes.map(regionName).join('');

export function regionNames({ province_code, city_code, county_code, district_code }: RegionCodes) {
  return {
    province_name: regionName(province_code),
    city_name: regionName(city_code),
    county_name: regionName(county_code),
    district_name: regionName(district_code),
    region_path: regionPath(province_code, city_code, county_code, district_code),
  };
}
