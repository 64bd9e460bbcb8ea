"""Writes the weights of both networks as the server reads them.

    python3 export.py grid.pt pieces.pt ../server/recognition/network.bin

A matrix has one byte for each weight and a scale for each row; all else are numbers of four bytes.
"""

import sys

import numpy as np
import torch

from grid import Grid
from pieces import LAST_SIDE, Pieces


def numbers(values):
    return values.detach().numpy().astype("<f4").tobytes()


def linear(weight, bias):
    """The bias, the scale of each row, the rows."""
    rows = weight.detach().numpy().reshape(len(weight), -1)
    scales = np.abs(rows).max(1) / 127 + 1e-12
    return numbers(bias) + scales.astype("<f4").tobytes() + np.round(rows / scales[:, None]).astype(np.int8).tobytes()


def convolution(layer, norm=None):
    """The norm that follows a convolution becomes part of it. The server has the channels of a place together."""
    weight, bias = layer.weight, layer.bias
    if norm is not None:
        factor = norm.weight / (norm.running_var + norm.eps).sqrt()
        weight, bias = weight * factor[:, None, None, None], norm.bias - norm.running_mean * factor
    return linear(weight.permute(0, 2, 3, 1), bias)


def norm(layer):
    return numbers(layer.weight) + numbers(layer.bias)


def grid_weights(network):
    layers = [*network.near, *network.far, network.back, network.answer[0]]
    return [*[convolution(layer[0], layer[1]) for layer in layers], convolution(network.answer[1])]


def piece_weights(network):
    describe = network.look[-1]
    parts = [convolution(layer[0], layer[1]) for layer in network.convolutions()]
    by_place = describe.weight.view(len(describe.weight), -1, LAST_SIDE, LAST_SIDE).permute(0, 2, 3, 1)
    parts += [linear(by_place, describe.bias), numbers(network.places)]
    for mixing in network.mixings:
        parts += [norm(mixing.before), linear(mixing.ask.weight, mixing.ask.bias), linear(mixing.take.weight, mixing.take.bias)]
        parts += [norm(mixing.after), *[linear(mixing.think[i].weight, mixing.think[i].bias) for i in (0, 2)]]
    return [*parts, norm(network.last), linear(network.answer.weight, network.answer.bias)]


def main(grid_file, pieces_file, output):
    grid, pieces = Grid(), Pieces()
    grid.load_state_dict(torch.load(grid_file))
    pieces.load_state_dict(torch.load(pieces_file))
    with open(output, "wb") as file:
        file.write(b"".join(grid_weights(grid.eval()) + piece_weights(pieces.eval())))


main(*sys.argv[1:])
