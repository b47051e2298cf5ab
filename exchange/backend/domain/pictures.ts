/** The pictures that ship with the trading client, for whatever has none of its own. */
export const STOCK_PICTURES = {
  banner: '/h5/static/images/paimaizhuanchang.png',
  goods: '/h5/static/images/goods_bg.png',
  info: '/h5/static/images/info_bg.png',
};
