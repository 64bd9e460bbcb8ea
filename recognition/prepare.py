"""Cuts drawn pictures into what the networks see, and keeps it beside them.

    python3 prepare.py FOLDER

`views.npy` holds whole pictures, scaled down to fit a square; `boards.jpegs` the boards alone, seen straight, with a
rim around them; `answers.npz` where each of these begins, the corners of the grid in the views and what stands on the
squares. Pictures without a board have the corners of what might be taken for one.
"""

import glob
import io
import json
import os
import sys
from multiprocessing import Pool

# Its threads may hang in a forked process.
os.environ["OPENBLAS_NUM_THREADS"] = "1"

import numpy as np
import torch
from PIL import Image
from torch.nn.functional import grid_sample

torch.set_num_threads(1)

VIEW = 400
# Pixels a square that the network sees, and a few more that are kept, since training takes them out again askew.
PIXELS_A_SQUARE = 45
KEPT_PIXELS = 54
# Squares around the outer lines.
RIM = 0.9
BOARD_SIZE = round((9 + 2 * RIM) * KEPT_PIXELS), round((8 + 2 * RIM) * KEPT_PIXELS)
PIECES = ".RNBAKCPrnbakcp"


def homography(source, target):
    """Takes each of four points to its partner."""
    rows, values = [], []
    for (x, y), (u, v) in zip(source, target):
        rows += [[x, y, 1, 0, 0, 0, -u * x, -u * y], [0, 0, 0, x, y, 1, -v * x, -v * y]]
        values += [u, v]
    return np.append(np.linalg.solve(np.array(rows, float), np.array(values, float)), 1).reshape(3, 3)


def sample(pixels, x, y):
    """Bilinear. Coordinates count from the picture's corner, so that pixels have their centres at halves."""
    height, width = pixels.shape[:2]
    places = np.stack([2 * x / width - 1, 2 * y / height - 1], -1).astype(np.float32)
    source = torch.from_numpy(pixels).permute(2, 0, 1)[None]
    found = grid_sample(source, torch.from_numpy(places)[None], padding_mode="border", align_corners=False)
    return found[0].permute(1, 2, 0).numpy()


def straighten(picture, corners):
    """Large pictures are first scaled down by a whole number, since single pixels of theirs say little."""
    longest = max(np.hypot(*(corners[i] - corners[(i + 1) % 4])) / (8 + i % 2) for i in range(4))
    factor = max(1, int(longest / PIXELS_A_SQUARE))
    pixels = np.asarray(picture.reduce(factor), np.float32)
    matrix = homography([(0, 0), (8, 0), (8, 9), (0, 9)], corners / factor)
    y, x = (np.mgrid[0 : BOARD_SIZE[0], 0 : BOARD_SIZE[1]] + 0.5) / KEPT_PIXELS - RIM
    u, v, depth = matrix @ np.stack([x.ravel(), y.ravel(), np.ones(x.size)])
    board = sample(pixels, (u / depth).reshape(BOARD_SIZE), (v / depth).reshape(BOARD_SIZE))
    return board.round().astype(np.uint8)


class Boards:
    """
    All boards of a folder, an array each. They are kept as JPEGs, since tens of thousands are only read quickly while
    they stay in memory, and unpacking takes little beside learning.
    """

    def __init__(self, folder, starts):
        self.bytes = np.memmap(f"{folder}/boards.jpegs", np.uint8, "r")
        self.starts = starts

    def __len__(self):
        return len(self.starts) - 1

    def __getitem__(self, part):
        return np.stack([self.unpack(i) for i in range(len(self))[part]])

    def unpack(self, i):
        return np.asarray(Image.open(io.BytesIO(self.bytes[self.starts[i] : self.starts[i + 1]])))


def pack(board):
    file = io.BytesIO()
    Image.fromarray(board).save(file, "jpeg", quality=93, subsampling=0)
    return file.getvalue()


def view_of(picture):
    scale = VIEW / max(picture.size)
    small = picture.resize([max(1, round(side * scale)) for side in picture.size], Image.BOX if scale < 1 else Image.BILINEAR)
    view = np.zeros((VIEW, VIEW, 3), np.uint8)
    view[: small.height, : small.width] = np.asarray(small)
    return view, scale, small.size


def read(line):
    folder, answer = line
    picture = Image.open(f"{folder}/{answer['name']}").convert("RGB")
    view, scale, size = view_of(picture)
    corners = np.array(answer["corners"])
    if answer["kind"] == "none":
        return view, b"", corners * scale, size, 0
    pieces = [PIECES.index(piece) for piece in answer["rows"].replace("/", "")]
    return view, pack(straighten(picture, corners)), corners * scale, size, pieces


def main(folder):
    answers = []
    for file in sorted(glob.glob(f"{folder}/answers-*.jsonl")):
        with open(file, encoding="utf-8") as lines:
            answers += [json.loads(line) for line in lines if line.endswith("\n")]
    amount = len(answers)
    views = np.lib.format.open_memmap(f"{folder}/views.npy", "w+", np.uint8, (amount, VIEW, VIEW, 3))
    corners, sizes, pieces = np.zeros((amount, 4, 2), np.float32), np.zeros((amount, 2), np.int32), np.zeros((amount, 90), np.int64)
    starts = np.zeros(amount + 1, np.int64)
    with Pool(4) as pool, open(f"{folder}/boards.jpegs", "wb") as boards:
        for i, result in enumerate(pool.imap(read, [(folder, answer) for answer in answers], 16)):
            views[i], board, corners[i], sizes[i], pieces[i] = result
            starts[i + 1] = starts[i] + boards.write(board)
    kinds = np.array([answer["kind"] for answer in answers])
    np.savez(f"{folder}/answers.npz", starts=starts, corners=corners, sizes=sizes, pieces=pieces, kinds=kinds)
    print(amount, "pictures")


if __name__ == "__main__":
    main(sys.argv[1])
